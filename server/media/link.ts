import { networkInterfaces } from 'node:os';
import { NegotiatedDataChannelID } from '@livekit/protocol';
import {
  ProtectionProfileAeadAes128Gcm,
  ProtectionProfileAes128CmHmacSha1_80,
  RTCDataChannel,
  RTCDataChannelParameters,
  RTCDtlsTransport,
  RTCIceGatherer,
  RTCIceTransport,
  RTCSctpTransport,
  type RtcpPacket,
  type RtpHeader,
  type RtpPacket,
} from 'werift';
import { type Endpoint, MAX_MESSAGE_BYTES, type Offer } from './sdp';

const LOOPBACK = '127.0.0.1';
const SCTP_PORT = 5000;

/** This computer's IPv4 addresses, the loopback last. */
const ownAddresses = () =>
  Object.values(networkInterfaces())
    .flatMap((addresses = []) => addresses.filter(({ family }) => family === 'IPv4'))
    .sort((a, b) => Number(a.internal) - Number(b.internal))
    .map(({ address }) => address);

/** Firefox pairs no ICE candidate with a loopback address, so it gets this computer's address in the network. */
const hostFor = (userAgent = '') => (userAgent.includes('Firefox/') && ownAddresses()[0]) || LOOPBACK;

export interface LinkListener {
  rtp(packet: RtpPacket): void;
  rtcp(packet: RtcpPacket): void;
  data(bytes: Buffer, reliable: boolean): void;
  failed(error: unknown): void;
}

/** The WebRTC transport to one client: ICE and DTLS over UDP, for its media and its data channels. */
export class Link {
  private readonly ice: RTCIceTransport;
  private readonly dtls: RTCDtlsTransport;
  private readonly sctp = new RTCSctpTransport(SCTP_PORT, MAX_MESSAGE_BYTES);
  private readonly reliable: RTCDataChannel;
  private readonly lossy: RTCDataChannel;
  private readonly listener: LinkListener;
  private readonly host: string;
  /** Reliable messages, queued until their channel opens. */
  private readonly waiting: Buffer[] = [];
  private endpoint?: Promise<Endpoint>;
  private closed = false;

  constructor(listener: LinkListener, userAgent?: string) {
    this.listener = listener;
    this.host = hostFor(userAgent);
    const gatherer = new RTCIceGatherer({
      // Anything but a lite agent asks a public STUN server, even when none is configured.
      iceLite: true,
      useIpv4: false,
      useIpv6: false,
      additionalHostAddresses: [this.host],
      interfaceAddresses: { udp4: this.host },
      filterStunResponse: (message, [host, port]) => {
        // Only this computer gets answers to its STUN requests.
        if (!ownAddresses().includes(host)) return false;
        // After an ICE restart the client nominates a new port; left alone, the agent keeps the first for ever.
        const { connection } = gatherer;
        const moved = connection.nominated?.remoteAddr.join() !== [host, port].join();
        if (moved && message.attributesKeys.includes('USE-CANDIDATE')) connection.resetNominatedPair();
        return true;
      },
    });
    this.ice = new RTCIceTransport(gatherer);
    const profiles = [ProtectionProfileAeadAes128Gcm, ProtectionProfileAes128CmHmacSha1_80];
    this.dtls = new RTCDtlsTransport({}, this.ice, undefined, profiles);
    this.dtls.onRtp.subscribe(listener.rtp);
    this.dtls.onRtcp.subscribe(listener.rtcp);
    this.sctp.setDtlsTransport(this.dtls);
    this.reliable = this.channel(NegotiatedDataChannelID.NDCI_RELIABLE, true);
    this.lossy = this.channel(NegotiatedDataChannelID.NDCI_LOSSY, false);
    this.reliable.onopen = () => {
      for (const bytes of this.waiting.splice(0)) this.sendData(bytes, true);
    };
  }

  private channel(id: number, reliable: boolean): RTCDataChannel {
    const delivery = reliable ? {} : { ordered: false, maxRetransmits: 0 };
    const channel = new RTCDataChannel(this.sctp, new RTCDataChannelParameters({ id, negotiated: true, ...delivery }));
    channel.onMessage.subscribe((message) => this.listener.data(Buffer.from(message), reliable));
    return channel;
  }

  /** Starts listening at the first offer; later offers get the same endpoint. */
  accept(offer: Offer): Promise<Endpoint> {
    this.endpoint ??= this.listen(offer);
    return this.endpoint;
  }

  private async listen({ ice, fingerprint }: Offer): Promise<Endpoint> {
    this.dtls.localCertificate = await RTCDtlsTransport.SetupCertificate();
    await this.ice.gather();
    this.ice.setRemoteParams({ ...ice, iceLite: false });
    this.dtls.setRemoteParams({ fingerprints: [fingerprint], role: 'server' });
    this.connect().catch((error) => this.closed || this.listener.failed(error));
    return {
      ice: this.ice.localParameters,
      fingerprint: this.dtls.localParameters.fingerprints[0]!,
      host: this.host,
      port: this.ice.localCandidates[0]!.port,
    };
  }

  private async connect() {
    await this.ice.start();
    await this.dtls.start();
    await this.sctp.start(SCTP_PORT);
  }

  get connected() {
    return this.dtls.state === 'connected';
  }

  sendRtp(header: RtpHeader, payload: Buffer) {
    if (this.connected) void this.dtls.sendRtp(payload, header);
  }

  sendRtcp(...packets: RtcpPacket[]) {
    if (this.connected) void this.dtls.sendRtcp(packets);
  }

  sendData(bytes: Buffer, reliable: boolean) {
    const channel = reliable ? this.reliable : this.lossy;
    if (bytes.length > MAX_MESSAGE_BYTES) return;
    if (channel.readyState === 'open') channel.send(bytes);
    else if (reliable && channel.readyState === 'connecting') this.waiting.push(bytes);
  }

  async close() {
    this.closed = true;
    // Waits for a port that is still being opened, which would otherwise stay open.
    await this.endpoint?.catch(() => {});
    await this.dtls.stop();
  }
}
