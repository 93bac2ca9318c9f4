import { useEffect, useRef, useState } from 'react';
import { ignore } from '../../base/ignore';
import { IconBtn } from '../../ui/IconBtn';
import { Lightbox } from '../../ui/Lightbox';
import { hideScreen, useWhenHidden } from '../../ui/screenHidden';
import { useCell } from '../../ui/useCell';
import { readyVideo } from '../sound/readyPlayers.web';
import { download, free, opened } from './openFile.web';

/** Mounted once, in the root. Unmounting closes the file, which belonged to the account that signed out. */
export function OpenedFile() {
  const file = useCell(opened);
  useEffect(() => () => opened.set(null), []);
  return file && <Shown key={file.address} {...file} />;
}

function Shown({ address, kind, name }: NonNullable<ReturnType<typeof opened.get>>) {
  const [player] = useState(readyVideo);
  useEffect(hideScreen, []);
  useWhenHidden(() => player.pause());
  useEffect(() => () => free(address), [address]);
  const close = () => opened.set(null);
  const save = () => download(address, name);
  /** A format that this browser can't decode is downloaded instead. */
  const giveUp = () => {
    save();
    close();
  };
  return (
    <Lightbox
      label={name}
      name={name}
      tools={<IconBtn n="download" label="Baixar" size={44} color="#fff" onPress={save} />}
      onClose={close}
    >
      {kind === 'photo' ? (
        <img src={address} alt={name} onError={giveUp} style={FILLING} />
      ) : kind === 'document' ? (
        <iframe src={address} title={name} style={FILLING} />
      ) : (
        <Film player={player} address={address} onError={giveUp} />
      )}
    </Lightbox>
  );
}

interface FilmProps {
  player: HTMLVideoElement;
  address: string;
  onError(): void;
}

/** Also plays sounds. Safari would not start an element that React made, long after the click. */
function Film({ player, address, onError }: FilmProps) {
  const place = useRef<HTMLDivElement>(null);
  useEffect(() => {
    Object.assign(player, { src: address, controls: true, playsInline: true });
    Object.assign(player.style, FILLING);
    place.current!.append(player);
    ignore(player.play());
  }, [player, address]);
  return <div ref={place} onErrorCapture={onError} style={{ display: 'contents' }} />;
}

const FILLING = { flex: 1, width: '100%', minHeight: 0, border: 0, objectFit: 'contain' } as const;
