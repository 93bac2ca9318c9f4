/*
 * Turns the outgoing requests of the engine into objects of one class per kind. `pedidoDoMotor`
 * takes a plain record, picks the class by `tipo`, and copies over the fields that this class
 * carries. The id and the body pass through unchanged. The objects hold data only and send nothing
 * themselves.
 */
import { type PedidoDeSaida, TipoDePedido } from '../motor/records';
import { Released } from './values';

/** A request for the homeserver; the Matrix library tells by the class where it goes. */
abstract class Pedido extends Released {
  readonly id: string;
  readonly body: string;
  abstract readonly type: TipoDePedido;

  constructor(id: string, body: string) {
    super();
    this.id = id;
    this.body = body;
  }
}

export class KeysUploadRequest extends Pedido {
  readonly type = TipoDePedido.KeysUpload;
}

export class KeysQueryRequest extends Pedido {
  readonly type = TipoDePedido.KeysQuery;
}

export class KeysClaimRequest extends Pedido {
  readonly type = TipoDePedido.KeysClaim;
}

export class SignatureUploadRequest extends Pedido {
  readonly type = TipoDePedido.SignatureUpload;
}

export class KeysBackupRequest extends Pedido {
  readonly type = TipoDePedido.KeysBackup;
  readonly version: string;

  constructor(id: string, body: string, version: string) {
    super(id, body);
    this.version = version;
  }
}

export class ToDeviceRequest extends Pedido {
  readonly type = TipoDePedido.ToDevice;
  readonly event_type: string;
  readonly txn_id: string;

  /**
   * The event type comes before the transaction id here, but after it in `RoomMessageRequest`. All
   * are strings, so the compiler doesn't notice a swap.
   */
  constructor(id: string, eventType: string, txnId: string, body: string) {
    super(id, body);
    this.event_type = eventType;
    this.txn_id = txnId;
  }
}

export class RoomMessageRequest extends Pedido {
  readonly type = TipoDePedido.RoomMessage;
  readonly room_id: string;
  readonly txn_id: string;
  readonly event_type: string;

  constructor(id: string, roomId: string, txnId: string, eventType: string, body: string) {
    super(id, body);
    this.room_id = roomId;
    this.txn_id = txnId;
    this.event_type = eventType;
  }
}

/** The engine makes neither of these two requests, so they have no id by which to hand it an answer. */
export class UploadSigningKeysRequest extends Released {
  readonly body: string;

  constructor(body: string) {
    super();
    this.body = body;
  }
}

export class PutDehydratedDeviceRequest extends Released {
  readonly body: string;

  constructor(body: string) {
    super();
    this.body = body;
  }
}

/**
 * These kinds need nothing beyond id and body, so one table serves them. A kind with more fields
 * needs its own case in the switch below.
 */
const PLAIN = {
  [TipoDePedido.KeysUpload]: KeysUploadRequest,
  [TipoDePedido.KeysQuery]: KeysQueryRequest,
  [TipoDePedido.KeysClaim]: KeysClaimRequest,
  [TipoDePedido.SignatureUpload]: SignatureUploadRequest,
};

export function pedidoDoMotor(pedido: PedidoDeSaida): Pedido {
  // The defaults fill in for undefined only. A to-device record with id 'r7' and no
  // `idDaTransacao` gets 'r7' as its `txn_id`, so building it again from the same record gives the
  // same transaction.
  const { id, tipo, corpo, tipoDoEvento = '', idDaTransacao = id, sala = '', versao = '' } = pedido;
  switch (tipo) {
    case TipoDePedido.KeysBackup:
      return new KeysBackupRequest(id, corpo, versao);
    case TipoDePedido.ToDevice:
      return new ToDeviceRequest(id, tipoDoEvento, idDaTransacao, corpo);
    case TipoDePedido.RoomMessage:
      return new RoomMessageRequest(id, sala, idDaTransacao, tipoDoEvento, corpo);
    default:
      return new PLAIN[tipo](id, corpo);
  }
}
