/**
 * Behind what everybody reads who has signed up: to an address that has an account the service answers as to a new one,
 * and sends nothing.
 */
export const NO_MAIL = "No mail? You may have an account already: log in or reset your password.";
