/**
 * What the commonest refusals mean (RFC 1459, 6.1). Most networks word them in English. Others are told in the
 * network's own words.
 */
const MEANINGS: Record<string, (name: string) => string> = {
  401: (nick) => `${nick} não está nesta rede agora.`,
  442: (channel) => `Você não está em ${channel}.`,
  471: (channel) => `${channel} está cheio.`,
  473: (channel) => `Só entra em ${channel} quem foi convidado.`,
  474: (channel) => `Você está na lista de bloqueios de ${channel}.`,
  475: (channel) => `${channel} pede uma senha.`,
  482: (channel) => `Só quem opera ${channel} pode fazer isso.`,
};

export const refusalMeaning = (code: string, name: string): string | undefined => MEANINGS[code]?.(name);

/** For 404, which a network also answers to those who are inside but may not speak. */
export const notInside = (channel: string): string =>
  `Você não está mais em ${channel}. Para voltar, abra o canal pelo Descobrir.`;
