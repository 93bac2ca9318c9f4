/*
 * Shows one of three things in a dark full screen: a spinner until the camera permission is known,
 * a notice when it is refused or the camera fails, or the live viewfinder with its buttons. The
 * outer component owns the permission and the failure, and both decide which of the three is
 * mounted. The viewfinder reports a failure upwards, which takes it off the screen until the user
 * retries. Captures run from the button through the shutter hook to the parent's callback. In live
 * mode the capture button gives way to a title field and a start button.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { ActivityIndicator, Image, Pressable, StyleSheet, TextInput, View } from 'react-native';
import { refusalOf } from '../../base/failures';
import { AT_DESK } from '../../platform/browser/page';
import { onForeground } from '../../platform/foreground';
import { type CameraPermission, cameraPermission, Viewfinder } from '../../platform/photos/Viewfinder';
import { tituloDoModo } from '../../social/createModes';
import { LIVE_TITLE_MAX } from '../../social/stories';
import { Icon } from '../../ui/Icon';
import type { IconName } from '../../ui/iconPaths';
import { usePageFocus } from '../../ui/keepFocus';
import { screenHiders } from '../../ui/screenHidden';
import { useBriefly } from '../../ui/useBriefly';
import { useCell } from '../../ui/useCell';
import type { CapturaCamera } from '../galleryItems';
import { useShutter } from '../services/useShutter';
import { Darkroom, Notice, Pill, Redondo, SHADE, Spinner, Words } from './Darkroom';

interface Props {
  /** "story" takes photos and videos; "live" only shows what a live would. */
  modo: 'story' | 'live';
  onFechar(): void;
  /** Hands the capture's file over to the parent, which releases it. */
  onCapturar?(captura: CapturaCamera): void;
  onGaleria(): void;
  onAjustes(): void;
  /**
   * The tools from here to onLink may be left out: their buttons still show and answer "Em breve".
   * The notice differs, and shows the settings button when a story has no onTexto.
   */
  onTexto?(): void;
  onBoomerang?(): void;
  onLayout?(): void;
  onEfeitos?(): void;
  onLink?(): void;
  /** Who will see the live. */
  compartilhar?: string;
  onCompartilhar?(): void;
  titulo?: string;
  onTitulo?(text: string): void;
  /**
   * Without it the button that starts the live is disabled.
   */
  onIniciar?(): void;
  /** Tells which camera shows, at first and after each change. */
  onVirar?(frontal: boolean): void;
  /** The parent is starting the live. */
  ocupado?: boolean;
  /** The address of a picture for the gallery's button. */
  miniatura?: string;
  /**
   * Beneath the viewfinder it gives way to a toast while one shows; in the notice it is added as a
   * last line.
   */
  erro?: string;
  /** The parent's mode picker. */
  seletor?: ReactNode;
}

/**
 * A press let go before this takes a photo, and one that lasts longer starts a recording.
 */
const HOLD_MS = 350;
const TOAST_MS = 2200;
const RED = '#e5484d';

/** The full-screen camera. It keeps nothing: each capture goes to the parent. */
export function CriarCamera(props: Props) {
  // Undefined until the first answer arrives, which is what the spinner stands for.
  const [permission, setPermission] = useState<CameraPermission>();
  // Empty while nothing failed. A failure outranks a granted permission, so setting it unmounts
  // the camera.
  const [failure, setFailure] = useState('');
  // Reads the permission on mounting and on each return to the foreground, so a grant made
  // elsewhere swaps the notice for the camera without a tap. What onForeground returns becomes the
  // effect's cleanup.
  useEffect(() => {
    const read = () => cameraPermission.read().then(setPermission, () => setFailure(failureText('')));
    read();
    // The user may come back from the system's settings.
    return onForeground((front) => front && read());
  }, []);

  // The answer goes into the same state as a plain read, so a grant mounts the camera at once and
  // a refusal changes the notice.
  const ask = () => cameraPermission.ask().then(setPermission, () => setFailure(failureText('')));
  // With a granted permission, clearing the failure is enough: the camera mounts anew. If reading
  // the permission had failed there is none yet, and without asking here the spinner would stay.
  const retry = () => {
    setFailure('');
    if (!permission) ask();
  };
  return (
    <Darkroom>
      {permission?.granted && !failure ? (
        // The key ends a recording when the mode changes.
        <Camera key={props.modo} {...props} onFailure={(message) => setFailure(failureText(message))} />
      ) : permission || failure ? (
        <AvisoCamera {...props} failure={failure} canAsk={!!permission?.canAskAgain} onAsk={ask} onRetry={retry} />
      ) : (
        <Spinner />
      )}
    </Darkroom>
  );
}

/**
 * Gives a text even for an empty message, since an empty `failure` would count as no failure.
 */
const failureText = (message: string) =>
  message ? `Não foi possível abrir a câmera (${message}).` : 'Não foi possível abrir a câmera neste aparelho.';

/**
 * Stands in for the viewfinder, with the gallery and the mode picker still in reach. The failure
 * is looked at first, then whether the system may still ask; what remains is a refusal that only
 * the settings can undo.
 */
function AvisoCamera(props: Props & { failure: string; canAsk: boolean; onAsk(): void; onRetry(): void }) {
  const { failure, canAsk, erro } = props;
  // Why the settings did not open. It joins the notice's text as a line of its own, and empty
  // lines are filtered out.
  const [way, setWay] = useState('');
  const openSettings = () => cameraPermission.openSettings().catch((error) => setWay(refusalOf(error)));
  // Text, label and action are chosen together, so the button always fits what the notice says.
  // For example, no failure with `canAsk` false gives the refusal text and the button that opens
  // the settings.
  const [text, button, onPress] = failure
    ? [failure, 'Tentar de novo', props.onRetry]
    : canAsk
      ? [
          'O Vorla precisa da câmera para gravar stories e transmitir ao vivo. Você também pode escolher uma mídia da galeria.',
          'Permitir câmera',
          props.onAsk,
        ]
      : [
          'O acesso à câmera foi negado. Abra os ajustes do aparelho, permita a câmera para o Vorla e volte aqui.',
          'Abrir ajustes',
          openSettings,
        ];
  return (
    <>
      <View style={s.bar}>
        <Redondo n="x" label="Fechar" onPress={props.onFechar} />
        {props.modo === 'story' && props.onTexto ? (
          <Redondo n="textT" label="Texto" onPress={props.onTexto} />
        ) : (
          <Redondo n="gear" label="Ajustes" onPress={props.onAjustes} />
        )}
      </View>
      <Notice
        icon="camera"
        title={failure ? 'Câmera indisponível' : 'Permita o uso da câmera'}
        text={[text, way, erro].filter(Boolean).join('\n')}
      >
        <Pill text={button} fill="#fff" onPress={onPress} />
        <Pill text="Escolher da galeria" onPress={props.onGaleria} />
      </Notice>
      <View style={s.bar}>
        <View style={s.selector}>{props.seletor}</View>
      </View>
    </>
  );
}

/**
 * Lives only while the permission is granted and nothing has failed. Its state, such as the chosen
 * side and the flash, starts afresh after a failure or a change of mode.
 */
function Camera(props: Props & { onFailure(message: string): void }) {
  const { modo, miniatura, compartilhar = 'todos', onVirar } = props;
  const [front, setFront] = useState(false);
  // Also runs when `onVirar` itself changes, so a parent that passes a new function at each render
  // is told again each time, with the same value.
  useEffect(() => onVirar?.(front), [onVirar, front]);
  // One switch for two lights: the viewfinder gets it as the flash at all times, and as the torch
  // only while a recording runs.
  const [flash, setFlash] = useState(false);
  // Holds for the mounted viewfinder only. The capture button and the shutter both wait for it.
  const [ready, setReady] = useState(false);
  const [toast, setToast] = useBriefly<string>(TOAST_MS);
  // The shutter's messages go through setToast and so share the status line with "Em breve".
  const shutter = useShutter(ready, props.onCapturar, setToast);
  // Beneath a ring or a call, which may want the camera itself, it stays on only to finish a capture.
  const isOn = !useCell(screenHiders) || shutter.taking || !!shutter.recording;
  // The next viewfinder has to report for itself; a leftover true would enable the capture button
  // before it can deliver. React allows setting state while rendering under a condition that ends,
  // and here `ready` turns false, so it happens once.
  if (!isOn && ready) setReady(false);

  const isStory = modo === 'story';
  const isHandsFree = shutter.recording === 'handsFree';
  // A toast covers the parent's error only for as long as it is set; then the error shows again.
  const message = toast ?? props.erro;
  usePageFocus(modo);
  // An undefined `onPress` falls back to the toast, so callers pass their optional callbacks as
  // they are. The key is needed because the buttons are put into arrays, and the inner arrow keeps
  // the press event from the callback.
  const side = (n: IconName, label: string, onPress = () => setToast('Em breve')) => (
    <Redondo key={n} n={n} label={label} onPress={() => onPress()} />
  );

  // The heading has no visible text; its label names the screen for screen readers. Turning the
  // camera is disabled while recording, and so cannot interrupt a video.
  return (
    <>
      <View role="heading" aria-level={1} aria-label={tituloDoModo(modo)} />
      {isOn && (
        <Viewfinder
          ref={shutter.view}
          front={front}
          flash={flash}
          torch={flash && !!shutter.recording}
          onReady={() => setReady(true)}
          onFailure={props.onFailure}
        />
      )}
      <View style={s.bar}>
        <Redondo n="x" label="Fechar" onPress={props.onFechar} />
        {isStory ? (
          <Redondo
            n={flash ? 'zap' : 'flashOff'}
            label={flash ? 'Desligar o flash' : 'Ligar o flash'}
            on={flash}
            onPress={() => setFlash(!flash)}
          />
        ) : (
          <Pressable
            role="button"
            aria-label={`Compartilhar com ${compartilhar}`}
            onPress={props.onCompartilhar}
            style={s.audience}
          >
            <Words numberOfLines={1} style={s.strong}>{`Compartilhar com ${compartilhar}`}</Words>
            <Icon n="chevD" s={16} />
          </Pressable>
        )}
        <Redondo n="gear" label="Ajustes" onPress={props.onAjustes} />
      </View>
      <View style={s.side}>
        {isStory
          ? [
              side('textT', 'Texto', props.onTexto),
              side('infinity', 'Boomerang', props.onBoomerang),
              side('layout', 'Layout', props.onLayout),
            ]
          : [side('wand', 'Efeitos', props.onEfeitos), side('link', 'Adicionar link', props.onLink)]}
        {isStory && (
          <Redondo
            n="handsfree"
            label={isHandsFree ? 'Parar gravação mãos-livres' : 'Gravar sem segurar'}
            on={isHandsFree}
            onPress={shutter.alternarMaosLivres}
          />
        )}
      </View>
      <View style={s.foot}>
        <View role="status" aria-live="polite" collapsable={false}>
          {!!message && <Words style={s.toast}>{message}</Words>}
        </View>
        {isStory ? <CaptureButton shutter={shutter} ready={ready} /> : <LiveStart {...props} />}
      </View>
      <View style={s.bar}>
        <Pressable role="button" aria-label="Abrir a galeria" onPress={props.onGaleria} style={s.gallery}>
          {miniatura ? <Image source={{ uri: miniatura }} style={StyleSheet.absoluteFill} /> : <Icon n="image" />}
        </Pressable>
        <View style={s.selector}>{props.seletor}</View>
        <Redondo
          n="flip"
          label={front ? 'Usar a câmera traseira' : 'Usar a câmera frontal'}
          disabled={!!shutter.recording}
          onPress={() => setFront(!front)}
        />
      </View>
    </>
  );
}

/** A tap takes a photo; holding it records, until it is let go. */
function CaptureButton({ shutter, ready }: { shutter: ReturnType<typeof useShutter>; ready: boolean }) {
  // Either one marks the button as busy, but neither disables it: it must still take the press
  // that ends a recording.
  const { recording, taking } = shutter;
  // Whether the current press has become a long one. A ref is enough, as nothing drawn depends on
  // it, and the release reads the latest value even between renders.
  const held = useRef(false);
  return (
    <Pressable
      role="button"
      aria-label={recording ? 'Parar gravação' : 'Capturar. Toque para foto, segure para vídeo'}
      aria-busy={taking || !!recording}
      disabled={!ready}
      delayLongPress={HOLD_MS}
      onPress={shutter.tap}
      onLongPress={() => {
        // Set for every long press, whatever becomes of the recording, so the release always
        // reaches `parar`. With a delay of 350 ms, a press of 200 ms never gets here and ends in
        // `tap`, while one of 900 ms records from 350 ms on.
        held.current = true;
        shutter.gravar('held');
      }}
      onPressOut={() => {
        // Taps end here too. Without the check, the release of a tap would also call `parar`, on
        // top of what `tap` does.
        if (held.current) shutter.parar();
        held.current = false;
      }}
      style={[s.ring, !!recording && s.redRing, !ready && s.dim]}
    >
      <View style={[s.disc, !!recording && s.square]} />
    </Pressable>
  );
}

/**
 * The live's counterpart of the capture button. The title belongs to the parent, which gets each
 * change and passes the text back in.
 */
function LiveStart({ titulo, onTitulo, onIniciar, ocupado }: Props) {
  // While the parent is busy a second tap does nothing, so one live is not started twice; the ring
  // dims and a spinner replaces the icon.
  const disabled = ocupado || !onIniciar;
  return (
    <>
      <TextInput
        aria-label="Título da transmissão"
        placeholder="Adicionar um título…"
        placeholderTextColor="#d5d6db"
        maxLength={LIVE_TITLE_MAX}
        // At a desk the field keeps the focus.
        blurOnSubmit={AT_DESK ? false : undefined}
        value={titulo}
        onChangeText={onTitulo}
        style={s.title}
      />
      <Pressable
        role="button"
        aria-label="Transmitir ao vivo"
        aria-busy={ocupado}
        disabled={disabled}
        onPress={() => onIniciar?.()}
        style={[s.ring, disabled && s.dim]}
      >
        <View style={[s.disc, s.red]}>
          {ocupado ? <ActivityIndicator aria-hidden color="#fff" /> : <Icon n="broadcast" s={28} />}
        </View>
      </Pressable>
    </>
  );
}

/**
 * The `as const` keeps the literal types; as plain strings they would not fit the style types of
 * the entries that spread this.
 */
const CENTRED = { alignItems: 'center', justifyContent: 'center' } as const;

/**
 * The ring is 84 wide with a border of 4, which leaves 76 inside; the disc of 62 then has 7 around
 * it on each side. Both radii are half the width, so a new size needs a new radius. While
 * recording, `square` shrinks the disc to 32 and `redRing` colours the ring.
 */
const s = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 8, padding: 12 },
  audience: {
    ...CENTRED,
    flexDirection: 'row',
    flexShrink: 1,
    gap: 6,
    minHeight: 44,
    paddingHorizontal: 16,
    borderRadius: 22,
    backgroundColor: SHADE,
  },
  strong: { flexShrink: 1, fontWeight: '600' },
  side: { flex: 1, alignSelf: 'flex-start', gap: 10, padding: 12 },
  // In landscape, the buttons at the side reach down beside this row, which lets their touches through.
  foot: { alignItems: 'center', gap: 14, paddingHorizontal: 24, pointerEvents: 'box-none' },
  toast: { paddingHorizontal: 16, paddingVertical: 10, borderRadius: 18, backgroundColor: SHADE, textAlign: 'center' },
  title: {
    width: '100%',
    maxWidth: 360,
    minHeight: 44,
    paddingHorizontal: 16,
    borderRadius: 22,
    backgroundColor: SHADE,
    fontSize: 16,
    color: '#fff',
    textAlign: 'center',
  },
  ring: { ...CENTRED, width: 84, height: 84, borderWidth: 4, borderColor: '#fff', borderRadius: 42 },
  redRing: { borderColor: RED },
  disc: { ...CENTRED, width: 62, height: 62, borderRadius: 31, backgroundColor: '#fff', pointerEvents: 'none' },
  square: { width: 32, height: 32, borderRadius: 8, backgroundColor: RED },
  red: { backgroundColor: RED },
  dim: { opacity: 0.5 },
  gallery: { ...CENTRED, width: 44, height: 44, borderRadius: 10, backgroundColor: SHADE, overflow: 'hidden' },
  selector: { flex: 1, alignItems: 'center' },
});
