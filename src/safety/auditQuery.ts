/** The filters of a search in the staff's audit log. */
export interface AuditFilter {
  /** Who acted. */
  actor?: string;
  target?: string;
  actions?: string[];
  since?: number;
  /** The exclusive end of the period. */
  until?: number;
}

export const auditQuery = (filter: AuditFilter, before?: string | number, limit?: number): string => {
  const actions = (filter.actions ?? []).map((action) => action.trim()).filter(Boolean);
  const fields = {
    actor: filter.actor?.trim(),
    target: filter.target?.trim(),
    action: actions.join(','),
    since: filter.since,
    until: filter.until,
    before,
    limit,
  };
  const given = Object.entries(fields).flatMap(([name, value]) => (value ? [[name, String(value)]] : []));
  return new URLSearchParams(given).toString();
};
