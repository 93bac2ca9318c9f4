import type { MatrixClient } from 'matrix-js-sdk';
import { localpart } from '../../text/nick';
import { myDevices, type OwnDevice } from '../devices';

export const EXPORT_NOTICE =
  'Este arquivo tem o que o Vorla guarda sobre você (API do produto) e o seu perfil, aparelhos e preferências do Matrix. As mensagens não entram: as cifradas só existem nos seus aparelhos, e cada conversa pode ser exportada pelo próprio Matrix.';

/** Everything that is kept about an account, messages apart. */
export interface MyDataExport {
  formato: 'vorla-export/1';
  gerado_em: string;
  conta: string;
  aviso: string;
  /** The product API's own export as it came; null when it did not. */
  produto: unknown;
  produto_erro?: string;
  matrix: {
    perfil: { nome?: string; avatar?: string };
    aparelhos: OwnDevice[];
    preferencias: Record<string, unknown>;
  };
}

/** Whether account data of this type may be exported: none that can hold a secret. */
export const exportableAccountDataType = (type: string): boolean =>
  !/^m\.(cross_signing|megolm_backup)\b|secret|key|token|cofre|pin/i.test(type);

/** Collects the export. A part whose request fails is left out, and the rest still comes. */
export async function buildMyDataExport(
  client: MatrixClient,
  exportProduct?: () => Promise<unknown>,
  now = Date.now(),
): Promise<MyDataExport> {
  const userId = client.getUserId() ?? '';
  const [product, profile, devices] = await Promise.all([
    productPart(exportProduct),
    client.getProfileInfo(userId).catch(() => null),
    client.getDevices().then(
      (reply) => myDevices(reply.devices, client.getDeviceId()),
      () => [],
    ),
  ]);
  return {
    formato: 'vorla-export/1',
    gerado_em: new Date(now).toISOString(),
    conta: userId,
    aviso: EXPORT_NOTICE,
    ...product,
    matrix: {
      perfil: {
        ...(profile?.displayname && { nome: profile.displayname }),
        ...(profile?.avatar_url && { avatar: profile.avatar_url }),
      },
      aparelhos: devices,
      preferencias: Object.fromEntries(
        [...client.store.accountData]
          .filter(([type]) => exportableAccountDataType(type))
          .map(([type, event]) => [type, event.getContent()]),
      ),
    },
  };
}

const productPart = async (
  exportProduct?: () => Promise<unknown>,
): Promise<Pick<MyDataExport, 'produto' | 'produto_erro'>> => {
  if (!exportProduct) return { produto: null, produto_erro: 'sem API do produto' };
  return exportProduct().then(
    (produto) => ({ produto }),
    (error) => ({ produto: null, produto_erro: error.message || 'a API não respondeu' }),
  );
};

export const exportFileName = (userId: string, now = Date.now()): string =>
  `vorla-meus-dados-${localpart(userId).replace(/[^\w.-]/g, '_')}-${new Date(now).toISOString().slice(0, 10)}.json`;
