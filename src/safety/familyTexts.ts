/*
 * Words what the family center shows about use, activity, the audit log and privacy. Ids become
 * readable through a `NameOf` that the caller passes in, so no names are looked up here. Activity
 * and audit entries pick their sentence from a table by kind or action, and an unknown one still
 * shows its raw key. Where guardian and dependent read different versions, the caller says which
 * of them is reading.
 */
import type { ActivityEntry, DependentSummary, FamilyAuditEntry, UsageDay } from '../api/family';
import { DAY, dayAt, weekday } from '../base/calendar';
import { dayAndMonth, hhmm, twoDigits } from '../base/dates';

/** How the family center calls a person, a channel or an app. */
export type NameOf = (id: string) => string;

/** "45 min", "2h", "1h05" */
export function fmtMinutes(minutes: number): string {
  // Rounds before hours are split off, so 59.6 reads "1h" and not "60 min". Negative input counts
  // as 0.
  const min = Math.max(0, Math.round(minutes));
  return min < 60 ? `${min} min` : `${Math.floor(min / 60)}h${min % 60 ? twoDigits(min % 60) : ''}`;
}

/**
 * A limit of 0 counts as none, like a missing one. Use equal to the limit already reads "acabou".
 */
export const limitLine = (used: number, limit?: number): string =>
  limit
    ? `Limite de ${fmtMinutes(limit)} · ${limit > used ? `sobra ${fmtMinutes(limit - used)}` : 'acabou'}`
    : 'Sem limite diário';

/** Average minutes over the days with any use. */
export function weekAverage(days: readonly UsageDay[]): number {
  const used = days.filter(({ min }) => min > 0);
  // Without any day of use this returns the length, 0, and so avoids a division by zero. Days of
  // 0, 30 and 60 minutes average 45, not 30.
  return used.length && Math.round(used.reduce((sum, { min }) => sum + min, 0) / used.length);
}

/**
 * A bare date would be parsed as UTC and could fall on the day before in zones west of it. With a
 * time and no zone it is local, and noon keeps clear of clock changes at midnight.
 */
export const weekdayOf = ({ day }: UsageDay): string => weekday(Date.parse(`${day}T12:00:00`));

/** "hoje 09:05", "ontem 21:30", "3 mar 18:00" */
export function familyWhen(time: number, now = Date.now()): string {
  const isOn = (moment: number) => dayAt(time, 0) === dayAt(moment, 0);
  // Yesterday is found by going back 24 hours from `now`; anything else, future days too, shows
  // its date.
  return `${isOn(now) ? 'hoje' : isOn(now - DAY) ? 'ontem' : dayAndMonth(time)} ${hhmm(time)}`;
}

/** What the dependent tried to do, by the `detail` of an activity entry. */
const TRIED = new Map([
  ['friend', 'amizade com '],
  ['dm', 'conversa com '],
  ['conversa', 'conversa com '],
  ['call', 'chamada com '],
  ['chamada', 'chamada com '],
  ['channel', 'entrar em '],
  ['bot', 'usar '],
  ['app', 'usar '],
]);

export function activityText({ kind, detail = '', target, target_name }: ActivityEntry, name: NameOf): string {
  // A `target_name` is taken for a channel and gets a "#"; otherwise the id goes through `name`.
  const other = target_name ? `#${target_name}` : target ? name(target) : '';
  // A `detail` that TRIED doesn't know adds no words, which leaves the name alone.
  const tried = (TRIED.get(detail) ?? '') + other;
  // All sentences are built before one is picked, so each must bear a missing target or detail.
  // For a session `detail` says where the login came from; for attempts and requests it is a key
  // of TRIED.
  const texts = new Map([
    ['session', detail ? `Entrou pelo ${detail}` : 'Entrou'],
    ['blocked', `Tentativa bloqueada: ${tried}`],
    ['age', `Tentativa bloqueada: entrar em ${other} (acima da idade)`],
    ['lock', 'Tentou usar fora do tempo liberado'],
    ['limit', 'O tempo do dia acabou'],
    ['rest', 'Começou o horário de descanso'],
    ['request', `Pedido para o responsável: ${tried}`],
    ['approved', `Aprovado: ${tried}`],
    ['denied', `Recusado: ${tried}`],
    ['removed', `Saiu dos aprovados: ${other}`],
    ['rules', 'As regras mudaram'],
    ['linked', `Vínculo confirmado com ${other}`],
  ]);
  return texts.get(kind) ?? kind;
}

export function auditText({ actor, action, target = '', detail }: FamilyAuditEntry, name: NameOf): string {
  const who = actor === 'sistema' ? 'Sistema' : name(actor);
  // Runs for entries without a target too, so `name` must accept an empty id.
  const other = name(target);
  const texts = new Map([
    ['convite_usado', `${who} usou o código do convite`],
    ['vinculo', `${who} confirmou o vínculo`],
    ['pedido', `Pedido novo (${detail}): ${other}`],
    ['aprovar', `${who} aprovou ${other} (${detail})`],
    ['recusar', `${who} recusou ${other} (${detail})`],
    ['regras', `${who} mudou as regras: ${detail}`],
    ['remover_aprovado', `${who} tirou ${other} dos aprovados`],
    ['desfazer_vinculo', `${who} desfez o vínculo`],
    ['leu_irc_externo', `${who} leu as conversas externas (outras redes IRC)${detail ? `: ${detail}` : ''}`],
  ]);
  return texts.get(action) ?? `${who}: ${action}`;
}

/** What it means for the dependent while requests are pending. */
export function waitingText({ active, rules }: DependentSummary, isGuardian: boolean, depName: string): string {
  // Swaps both roles: a guardian reads "Enquanto você não decide" with the dependent's name at the
  // end, the dependent "Enquanto o responsável não decide" with "você".
  const [who, name] = isGuardian ? ['você', depName] : ['o responsável', 'você'];
  // Strangers are held back only when the link is active and the switch for direct messages is on.
  // Either one missing gives the second text.
  return active && rules.dm_approved_only
    ? `Enquanto ${who} não decide, ninguém de fora fala com ${name}.`
    : `Qualquer pessoa pode falar com ${name}: mensagens diretas não pedem aprovação agora.`;
}

/** What a guardian does read; told to the guardian of `depName`, or else to the dependent. */
export const readingException = (depName?: string): string =>
  depName
    ? `Exceção: as conversas de ${depName} em outras redes IRC (aba Externas), que ${depName} sabe que você pode ler e cuja leitura fica registrada.`
    : 'Exceção: na área Outras redes (IRC), o seu responsável pode ler as suas conversas por alguns dias.';

/**
 * Only the guardian's version passes `depName` on, because `readingException` chooses its reader
 * by whether it gets a name.
 */
export const textoPrivacidade = (isGuardian: boolean, depName: string): string =>
  isGuardian
    ? `Você não vê o texto das mensagens do Vorla, as chamadas, os arquivos nem as denúncias de ${depName}. Vê tempos, pedidos, regras e o que foi bloqueado. ${readingException(depName)} ${depName} vê esta mesma página.`
    : `O seu responsável não vê o texto das suas mensagens do Vorla, as chamadas, os arquivos nem as suas denúncias. Ajuda e denúncia ficam abertas a qualquer hora. ${readingException()} Cada leitura fica registrada em Registro.`;
