/*
 * Calls every entry of `operations` with made-up arguments and collects the resulting requests
 * under the operation's name; nothing is sent. An operation with several argument lists in
 * `others` appears once for each, so names can repeat.
 */
import type { Request } from './operation';
import { operations } from './ProductApi';

type Samples = { [Name in keyof typeof operations]?: Parameters<(typeof operations)[Name]>[] };

/** A sample request of every operation, with `id` for each text: a fixture for tests that walk the whole API. */
export function sampleRequests(id: string): { name: string; request: Request }[] {
  const role = { name: id, indicator: id, level: 0, permissions: [] };
  const onAndOff: [string, boolean][] = [
    [id, true],
    [id, false],
  ];
  const others: Samples = {
    savePost: onAndOff,
    like: onAndOff,
    setMyApp: onAndOff,
    radioListening: onAndOff,
    channelDiscovery: [[[id]]],
    covers: [[[id]]],
    cepLookup: [['01310100']],
    presenceApps: [[[id]]],
    ircExternoEnviar: [[[]]],
    createRole: [[id, role]],
    updateRole: [[id, id, role]],
    operAudit: [[{}]],
    zembaroo: (['config', 'setConfig', 'ranking', 'resetRanking', 'start', 'stop'] as const).map((step) => [id, step]),
  };
  return Object.entries(operations).flatMap(([name, operation]) => {
    // `length` stops at the first parameter with a default, so `(name, kind = 'irc')` gets one
    // `id`, while a parameter marked `?` still counts. Operations that need a list, object or
    // boolean therefore belong in `others`.
    const calls: unknown[][] = others[name as keyof Samples] ?? [Array(operation.length).fill(id)];
    return calls.map((args) => ({ name, request: (operation as (...args: unknown[]) => Request)(...args) }));
  });
}
