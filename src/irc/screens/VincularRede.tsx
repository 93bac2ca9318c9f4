/*
 * Lists the links between one channel and channels of partner networks, and changes them. It loads
 * two answers, the linkable networks and the channel's link record. Adding, removing and switching
 * the mode all go through `change`, which awaits the request, merges the returned fields into the
 * loaded record and then reports through `onDone`. Without a `roomId` no link is made here: the
 * same picker only passes its choice to `onPick`.
 */
import { useState } from 'react';
import type { ProductApi } from '../../api/ProductApi';
import { Failed } from '../../ui/Failed';
import { Btn } from '../../ui/form/controls';
import { Group, Head, Note, Row } from '../../ui/form/rows';
import { Pill, Pills } from '../../ui/Pill';
import { Line } from '../../ui/settings/parts';
import { useAction } from '../../ui/useAction';
import { useAnswer } from '../../ui/useAnswer';
import { Waiting } from '../../ui/Waiting';
import {
  AVISO_MODO_TODAS,
  type ChannelLink,
  DEFAULT_LINK_LIMIT,
  erroVinculo,
  estadoVinculo,
  isLinked,
  type LinkPick,
  MODOS_VINCULO,
  type PartnerLink,
  podeAdicionarVinculo,
} from '../channelLinks';
import { isActive, type PartnerNetwork } from '../partnerNetwork';

interface Props {
  api: ProductApi;
  /** Absent while the channel is still being created: then the form only picks a link for it. */
  roomId?: string;
  /** Called without a pick while the choice is incomplete. */
  onPick?(pick?: LinkPick): void;
  onDone?(text: string): void;
}

/**
 * Start value of the picker, and what it returns to once a link has been made.
 */
const NO_PICK: LinkPick = { rede_id: '', canal: '' };

/** A channel's links to channels of partner networks. */
export function VincularRede({ api, roomId = '', onPick, onDone }: Props) {
  // Filtered at loading, so that the message for an empty list also covers networks that exist but
  // offer nothing to link.
  const networks = useAnswer(async () => (await api.ircRedesParceiras()).filter(isLinkable));
  const record = useAnswer(() => api.vinculoIrc(roomId), roomId);
  const [pick, setPick] = useState(NO_PICK);
  const { busy, error, run } = useAction();
  // Empty until the record has loaded, which leaves out both the list of links and the choice of
  // mode.
  const links = record.value?.vinculos ?? [];

  // Tapping a network clears the channel, so the parent gets `undefined` at that moment. It never
  // holds a network without a channel.
  const choose = (next: LinkPick) => {
    setPick(next);
    onPick?.(next.canal ? next : undefined);
  };
  /** `request` resolves to the fields of the record that it changed. */
  const change = (request: () => Promise<Partial<ChannelLink>>, done: string, otherwise: string) =>
    run(async () => {
      // Nothing on the screen changes before the request succeeds, so a failure needs no rollback,
      // just a fresh load of the record.
      const changed = await request().catch((failure) => {
        // Perhaps only the answer was lost, or another operator was quicker.
        record.load();
        // Thrown again so that the merge and `onDone` below are skipped, and `run` gets a text
        // meant for the user.
        throw new Error(erroVinculo(failure, otherwise));
      });
      // Merges into the record as it is by then, so fields that the request did not touch stay.
      // The `!` relies on the buttons that call `change`: they are rendered only with a loaded
      // record.
      record.change((before) => ({ ...before!, ...changed }));
      onDone?.(done);
    });
  // The choice is reset only after the request succeeded. A failed one keeps it, ready for another
  // press.
  const add = async () => {
    const made = await api.vinculoIrcCriar(roomId, pick);
    choose(NO_PICK);
    // A link whose answer lacks `ativo` counts as active; only an explicit `false` shows it as
    // switched off.
    return { vinculos: [...links, { ...made, ativo: made.ativo !== false }] };
  };
  // Called while rendering, it just builds the request. `change` runs it after the press.
  const remove = (link: PartnerLink) => async () => {
    await api.vinculoIrcRemover(roomId, link.id);
    // Compares by identity, which works because `link` comes from this same `links` array.
    return { vinculos: links.filter((one) => one !== link) };
  };
  // The answer's content is ignored: once the request succeeds, the requested mode itself is
  // merged into the record.
  const setMode = (modo: ChannelLink['modo']) => () => api.vinculoIrcModo(roomId, modo).then(() => ({ modo }));

  // Picks what stands below the existing links; the first case that applies wins. The waiting
  // cases come first because the later ones read the loaded values.
  const next = () => {
    if (roomId && !record.value) return <Pending answer={record} text="Carregando vínculos…" />;
    if (!networks.value) return <Pending answer={networks} text="Carregando redes…" />;
    if (!networks.value.length) return <Row hint="Nenhuma rede parceira liberada pela equipe." />;
    // While the channel is being created there is no record, so no limit applies to the choice.
    if (record.value && !podeAdicionarVinculo(record.value)) {
      // `||` rather than `??`, so a limit of 0 also falls back to the default in this text.
      const limit = record.value.limite || DEFAULT_LINK_LIMIT;
      return <Row hint={`Limite de ${limit} redes vinculadas neste canal. Remova uma para ligar outra.`} />;
    }
    // The button needs a `roomId`; before that, the choice leaves through `onPick` alone. It is
    // also disabled for a pair that is linked already.
    return (
      <Row
        column
        title={links.length ? 'Ligar outra rede parceira' : 'Rede parceira'}
        hint="Pessoas do Vorla e da rede conversam no mesmo canal. Mensagens do canal também aparecem lá."
      >
        <Choice networks={networks.value} record={record.value} pick={pick} onChoose={choose} />
        {!!roomId && (
          <Line end>
            <Btn
              small
              kind="p"
              label="Vincular"
              disabled={busy || !pick.canal || isLinked(record.value, pick.rede_id, pick.canal)}
              onPress={() => change(add, 'Canal vinculado', 'não deu para vincular')}
            />
          </Line>
        )}
      </Row>
    );
  };

  const isOpenToAll = record.value?.modo === 'all_authorized';
  return (
    <>
      <Head>{roomId ? 'Redes vinculadas' : 'Vincular a rede parceira'}</Head>
      <Group>
        {links.map((link) => (
          <Row
            key={link.id}
            column
            title={`Ligado a ${link.canal} em ${link.rede.nome}`}
            hint={`${estadoVinculo(link.ativo ? link.estado : 'desligado').texto}. O canal, o tópico e as informações continuam sendo do Vorla.`}
          >
            <Line>
              <Btn
                small
                label={`Remover vínculo com ${link.canal} em ${link.rede.nome}`}
                disabled={busy}
                onPress={() => change(remove(link), 'Vínculo removido', 'não deu para remover')}
              />
            </Line>
          </Row>
        ))}
        {next()}
        {links.length > 0 && (
          <Row
            column
            title="Como as redes conversam"
            hint={isOpenToAll ? undefined : 'Padrão: só o Vorla conversa com as redes.'}
          >
            <Pills>
              {MODOS_VINCULO.map(({ valor, titulo }) => (
                <Pill
                  key={valor}
                  label={titulo}
                  on={valor === record.value?.modo}
                  disabled={busy}
                  onPress={() => change(setMode(valor), 'Modo atualizado', 'não deu para trocar o modo')}
                />
              ))}
            </Pills>
            {isOpenToAll && <Note alert>{AVISO_MODO_TODAS}</Note>}
          </Row>
        )}
        {!!error && (
          <Row column>
            <Note alert>{error}</Note>
          </Row>
        )}
      </Group>
    </>
  );
}

/**
 * An active network without channels would give a pill that leads to no choice.
 */
const isLinkable = (network: PartnerNetwork): boolean => isActive(network) && network.canais.length > 0;

/**
 * The error is tested first, so a failed load offers a retry instead of waiting on.
 */
const Pending = ({ answer: { error, load }, text }: { answer: { error: string; load(): void }; text: string }) =>
  error ? <Failed text={error} onRetry={load} /> : <Waiting text={text} />;

interface ChoiceProps {
  networks: PartnerNetwork[];
  /**
   * Absent while the channel is being created.
   */
  record?: ChannelLink;
  pick: LinkPick;
  onChoose(pick: LinkPick): void;
}

/** Picks a network, then one of its channels that is not linked yet. A second tap takes the choice back. */
function Choice({ networks, record, pick: { rede_id, canal }, onChoose }: ChoiceProps) {
  // `undefined` until a network is chosen, which hides the second row of pills. With channels #a
  // and #b and #a already linked, only #b is offered.
  const free = networks.find(({ id }) => id === rede_id)?.canais.filter((name) => !isLinked(record, rede_id, name));
  return (
    <>
      <Pills>
        {networks.map(({ id, nome }) => (
          <Pill
            key={id}
            label={nome}
            on={id === rede_id}
            onPress={() => onChoose({ rede_id: id === rede_id ? '' : id, canal: '' })}
          />
        ))}
      </Pills>
      {free && (
        <Pills>
          {free.map((name) => (
            <Pill
              key={name}
              label={name}
              on={name === canal}
              onPress={() => onChoose({ rede_id, canal: name === canal ? '' : name })}
            />
          ))}
        </Pills>
      )}
    </>
  );
}
