/** Whom or what a report is about; `name` is how people call it. */
export type ReportTarget =
  | { kind: 'message'; roomId: string; eventId: string; userId: string; name: string }
  | { kind: 'user'; userId: string; name: string; roomId?: string }
  | { kind: 'channel'; roomId: string; name: string };
