/*
 * Hashes passwords with scrypt and a random salt, stored together as `salt:hash` in base64, and
 * checks a password by deriving the key again with the stored salt.
 */
import { randomBytes, scrypt, timingSafeEqual } from "node:crypto";
import { Refusal } from "../refusal";

/**
 * Stored hashes have this length. After a change, comparing them would throw, since
 * `timingSafeEqual` requires equal lengths.
 */
const LENGTH = 32;

export async function hashPassword(password: string): Promise<string> {
  if (password.length < 6) throw new Refusal(422, "Password should be at least 6 characters.", "weak_password");
  const salt = randomBytes(16);
  return `${salt.toString("base64")}:${(await derive(password, salt)).toString("base64")}`;
}

export async function passwordMatches(password: string, stored: string | null): Promise<boolean> {
  const [salt, hash] = (stored ?? "").split(":");
  if (!salt || !hash) return false;
  return timingSafeEqual(await derive(password, Buffer.from(salt, "base64")), Buffer.from(hash, "base64"));
}

function derive(password: string, salt: Buffer): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    // Normalizing lets an accented letter match whether the keyboard sends it as one character or
    // as a letter plus an accent.
    scrypt(password.normalize(), salt, LENGTH, (error, key) => (error ? reject(error) : resolve(key)));
  });
}
