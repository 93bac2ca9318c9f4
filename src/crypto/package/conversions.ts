/*
 * Turns the engine's records into the classes that the Matrix library reads. The machine maps
 * received room keys and to-device events through here, and spreads the arguments built from a
 * decrypted room event into two different constructors. Nothing here keeps state or calls the
 * engine.
 */
import {
  type ChaveDeSalaRecebida,
  type EventoDeSalaDecifrado,
  type EventoParaAparelho,
  TipoDoEventoParaAparelho,
} from '../motor/records';
import {
  DecryptedToDeviceEvent,
  type EncryptionInfo,
  InvalidToDeviceEvent,
  PlainTextToDeviceEvent,
  RoomKeyInfo,
  ToDeviceEncryptionInfo,
  UTDToDeviceEvent,
} from './results';
import { algoritmoDe, Curve25519PublicKey, DeviceId, RoomId, UserId } from './values';

/**
 * Serves the backup import too, which builds the same record from the JSON fields of a session.
 */
export const roomKeyInfo = ({ algoritmo, sala, chaveDoRemetente, sessao }: ChaveDeSalaRecebida) =>
  new RoomKeyInfo(algoritmoDe(algoritmo), new RoomId(sala), new Curve25519PublicKey(chaveDoRemetente), sessao);

/**
 * An empty id counts as absent, like undefined.
 */
const deviceId = (id?: string) => (id ? new DeviceId(id) : undefined);

/** The constructor arguments of `EncryptionInfo`. */
export const sender = (evento: EventoDeSalaDecifrado): ConstructorParameters<typeof EncryptionInfo> => [
  new UserId(evento.remetente),
  deviceId(evento.aparelhoDoRemetente),
  evento.chaveCurve25519DoRemetente ?? '',
  evento.chaveEd25519Reivindicada,
  evento.encaminhadoPor ? new UserId(evento.encaminhadoPor) : undefined,
  evento.verificado,
];

export function processed(evento: EventoParaAparelho) {
  switch (evento.tipo) {
    case TipoDoEventoParaAparelho.Decrypted: {
      const { remetente = '', aparelhoDoRemetente, chaveCurve25519DoRemetente = '', remetenteVerificado } = evento;
      const info = new ToDeviceEncryptionInfo(
        new UserId(remetente),
        deviceId(aparelhoDoRemetente),
        chaveCurve25519DoRemetente,
        remetenteVerificado,
      );
      return new DecryptedToDeviceEvent(evento.evento, info);
    }
    case TipoDoEventoParaAparelho.UnableToDecrypt:
      return new UTDToDeviceEvent(evento.evento);
    case TipoDoEventoParaAparelho.PlainText:
      return new PlainTextToDeviceEvent(evento.evento);
    // A type not named above ends here, so the sync's results keep one entry for each event of the
    // engine.
    default:
      return new InvalidToDeviceEvent(evento.evento);
  }
}
