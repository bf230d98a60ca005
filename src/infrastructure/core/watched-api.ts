import type { TrackOptions } from "./health-monitor";
import type { Feature, Operation } from "./vocabulary";

/** Which methods of an API are tracked, and as what. */
export type WatchedMethods = Record<string, { feature: Feature; operation: Operation } & TrackOptions<unknown>>;

type Method = (...values: unknown[]) => unknown;
type Track = (watched: WatchedMethods[string], run: () => unknown) => unknown;

/**
 * Returns a proxy of an API that tracks the named methods. The proxy is made for an empty object, because a proxy for a
 * frozen API could only return the API's own methods.
 */
export function watchedApi<Api extends object>(api: Api, methods: WatchedMethods, track: Track): Api {
  const tracked = new Map<PropertyKey, Method>();
  const read = (name: PropertyKey): unknown => {
    const known = tracked.get(name);
    if (known) return known;
    const value: unknown = Reflect.get(api, name);
    if (typeof value !== "function") return value;
    const watched = typeof name === "string" && Object.hasOwn(methods, name) ? methods[name] : undefined;
    if (!watched) return value.bind(api) as unknown;
    const method: Method = (...values) => track(watched, () => (Reflect.get(api, name) as Method).apply(api, values));
    tracked.set(name, method);
    return method;
  };
  return new Proxy({} as Api, {
    get: (_, name) => read(name),
    set: (_, name, value) => Reflect.set(api, name, value),
    has: (_, name) => Reflect.has(api, name),
    deleteProperty: (_, name) => Reflect.deleteProperty(api, name),
    ownKeys: () => Reflect.ownKeys(api),
    getPrototypeOf: () => Reflect.getPrototypeOf(api),
    getOwnPropertyDescriptor(_, name) {
      const own = Reflect.getOwnPropertyDescriptor(api, name);
      return own && { value: read(name), writable: true, enumerable: own.enumerable ?? false, configurable: true };
    },
  });
}
