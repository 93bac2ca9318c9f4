import type { ChannelRole } from './permissions';

/** A custom role, unless the fields say otherwise. */
export const role = (id: string, fields: Partial<ChannelRole> = {}): ChannelRole => ({
  id,
  name: id,
  indicator: '!',
  level: 20,
  separate: true,
  permissions: [],
  builtin: false,
  ...fields,
});
