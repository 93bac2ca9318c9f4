/*
 * Holds the choices and Portuguese labels of reports, and turns the ids stored in a report into
 * text for the screens. The ids are the keys of every lookup, so a changed id loses its label even
 * though the label itself is untouched.
 */
import { labelsOf } from './wording';

/** Whom or what a report is about; `name` is how people call it. */
export type ReportTarget =
  | { kind: 'message'; roomId: string; eventId: string; userId: string; name: string }
  | { kind: 'user'; userId: string; name: string; roomId?: string }
  | { kind: 'channel'; roomId: string; name: string };

export const REPORT_DETAILS_MAX = 1000;

/**
 * The ids must stay as they are, since reports already sent are looked up by them; labels and
 * hints can be reworded freely.
 */
export const REPORT_REASONS = [
  { id: 'assedio', label: 'Assédio ou ameaça', hint: 'Ofensa, intimidação, perseguição' },
  { id: 'improprio', label: 'Conteúdo impróprio', hint: 'Sexual, violento ou para maiores' },
  { id: 'spam', label: 'Spam ou golpe', hint: 'Links suspeitos, propaganda, pedido de dinheiro' },
  { id: 'dados', label: 'Pede dados ou encontro', hint: 'Telefone, endereço, fotos, sair do app' },
  { id: 'outro', label: 'Outro motivo', hint: '' },
];

/** What the staff can do about a report. Dormant, like `priorityLabel`: no screen shows them the reports yet. */
export const REPORT_ACTIONS = [
  { id: 'advertir', label: 'Advertir', danger: false },
  { id: 'silenciar', label: 'Silenciar 7 dias', danger: false },
  { id: 'suspender', label: 'Suspender conta', danger: true },
  { id: 'banir', label: 'Banir e preservar provas', danger: true },
  { id: 'encaminhar', label: 'Encaminhar às autoridades', danger: true },
];

/**
 * Keyed by the `kind` of ReportTarget, so a new kind of target needs a label here too.
 */
export const REPORT_KIND_LABELS = { message: 'Mensagem', user: 'Perfil', channel: 'Canal' };

/**
 * An id that isn't in the list reads as "Outro motivo", the same text as the last reason, so the
 * caller gets a label in every case.
 */
export const reasonLabel = (reason: string): string =>
  REPORT_REASONS.find(({ id }) => id === reason)?.label ?? 'Outro motivo';

export const statusLabel = labelsOf({
  aberta: 'Recebida',
  em_analise: 'Em análise',
  resolvida: 'Resolvida',
  descartada: 'Analisada',
});

export const priorityLabel = labelsOf({ urgente: 'Urgente', alta: 'Alta', normal: 'Normal' });

/**
 * Both final states count, whether the report was upheld or dismissed. Any other status, even an
 * unknown one, leaves the report open.
 */
export const reportIsClosed = ({ status }: { status: string }): boolean =>
  status === 'resolvida' || status === 'descartada';
