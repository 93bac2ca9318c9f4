/** What was measured, and the most that it may be. One without a limit is only printed. */
export type Figure = [name: string, value: number, limit?: number];
