// Dormant: the menu of a message as data. The chat's own menu is MessageSheet.

import { stripFormat } from '../../text/format';

/** A message as people paste it: no colours, no quoted message before the answer. */
export const copyableText = (text: string): string =>
  stripFormat(text)
    .replace(/^(?:> .*\n)+\n?/, '')
    .trim();

type Action = 'reply' | 'forward' | 'copy' | 'save' | 'translate' | 'pin' | 'edit' | 'remove' | 'report';

/** What can be done with a message, in the order of its menu. */
export const messageMenu = (message: {
  hasText?: boolean;
  saved?: boolean;
  canTranslate?: boolean;
  own?: boolean;
  canPin?: boolean;
  pinned?: boolean;
  canRemove?: boolean;
  canReport?: boolean;
}): { id: Action; label: string }[] => {
  const { hasText, saved, canTranslate, own, canPin, pinned, canRemove, canReport } = message;
  const entries: [Action, string, unknown][] = [
    ['reply', 'Citar', true],
    ['forward', 'Encaminhar', true],
    ['copy', 'Copiar texto', hasText],
    ['save', saved ? 'Tirar dos salvos' : 'Salvar', hasText],
    ['translate', 'Traduzir', hasText && canTranslate && !own],
    ['pin', pinned ? 'Desafixar' : 'Fixar no topo', canPin],
    ['edit', 'Editar', own && hasText],
    ['remove', 'Apagar', canRemove],
    ['report', 'Denunciar mensagem', canReport && !own],
  ];
  return entries.flatMap(([id, label, offered]) => (offered ? [{ id, label }] : []));
};
