/** What the rest of the system may ask of technical error reports: metadata only, never a message or content. */
export interface CrashReporting {
  report(kind: string, code: string, component: string, fatal?: boolean, status?: number | null): Promise<void>;
  flush(): Promise<void>;
}

declare global {
  interface Window {
    RerozoraCrashReporting?: CrashReporting;
  }
}
