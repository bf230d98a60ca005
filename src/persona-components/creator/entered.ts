import { type Fields, isRecord, recordOf } from "../../kit/read";

/**
 * Steps report all they show, and some of it is cut to what their fields can hold. Only what the member changed may
 * reach the draft, so a look at a long text never shortens it.
 *
 * `given` is what the step was given, `shown` what it reported before anybody touched it.
 */
export function enteredIn(given: Fields, shown: Fields): (reported: Fields) => Fields {
  const touched = new Set<string>();

  function entered(reported: Fields, whole: Fields, seen: Fields, place: string): Fields {
    const result: Fields = {};
    for (const [name, value] of Object.entries(reported)) {
      const here = `${place}/${name}`;
      if (isRecord(value) && !(value instanceof Blob)) {
        const inner = entered(value, recordOf(whole[name]), recordOf(seen[name]), here);
        if (Object.keys(inner).length > 0) result[name] = inner;
      } else if (!isSame(value, seen[name])) {
        touched.add(here);
        result[name] = withUnseenRest(value, seen[name], whole[name]);
      } else if (touched.has(here)) {
        // The member took the change back.
        result[name] = Object.hasOwn(whole, name) ? whole[name] : value;
      }
    }
    return result;
  }

  return (reported) => entered(reported, given, shown, "");
}

const isSame = (one: unknown, other: unknown): boolean =>
  one === other || (Array.isArray(one) && JSON.stringify(one) === JSON.stringify(other));

/** Whether some text is longer than what the step shows of it. */
export const showsLess = (given: Fields, shown: Fields): boolean =>
  Object.entries(shown).some(([name, text]) => {
    const whole = given[name];
    return typeof text === "string" && typeof whole === "string" && text.length < whole.trim().length;
  });

/**
 * A field that shows only the beginning of a long text edits only that beginning; the rest follows it as before.
 * Emptying the field, or writing all of it anew, replaces the whole text.
 */
export function withUnseenRest(edited: unknown, shown: unknown, whole: unknown): unknown {
  if (typeof edited !== "string" || typeof shown !== "string" || typeof whole !== "string" || !shown) return edited;
  const begins = whole.indexOf(shown);
  const rest = begins < 0 ? "" : whole.slice(begins + shown.length);
  const pieces = shown.match(/[\s\S]{16}/g) ?? [];
  if (!rest.trim() || !pieces.some((piece) => edited.includes(piece))) return edited;
  return edited.endsWith(shown.slice(-16)) || /^\s/.test(rest) ? edited + rest : `${edited} ${rest}`;
}
