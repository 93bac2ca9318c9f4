/**
 * Strips whitespace from a typed code and checks its form, so that ' 12 34 56 ' passes as
 * '123456', and joins recovery codes one per line.
 */
export const normalizarCodigo2FA = (typed: string): string => typed.replace(/\s/g, '');

export const codigo2FAError = (typed: string): string | null =>
  /^(\d{6}|[a-z\d]{5}-?[a-z\d]{5})$/i.test(normalizarCodigo2FA(typed))
    ? null
    : 'Digite os 6 dígitos do app autenticador ou um código de recuperação.';

export const recoveryCodesTexto = (codes: string[]): string => codes.join('\n');
