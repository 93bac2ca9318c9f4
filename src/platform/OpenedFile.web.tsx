import { useEffect, useRef } from 'react';
import { IconBtn } from '../ui/IconBtn';
import { Lightbox } from '../ui/Lightbox';
import { hideScreen, useWhenHidden } from '../ui/screenHidden';
import { useCell } from '../ui/useCell';
import { download, free, opened } from './openFile.web';

/** Mounted once, in the root. Unmounting closes the file, which belonged to the account that signed out. */
export function OpenedFile() {
  const file = useCell(opened);
  useEffect(() => () => opened.set(null), []);
  return file && <Shown key={file.address} {...file} />;
}

function Shown({ address, kind, name }: NonNullable<ReturnType<typeof opened.get>>) {
  const player = useRef<HTMLVideoElement>(null);
  useEffect(hideScreen, []);
  useWhenHidden(() => player.current?.pause());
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
        // biome-ignore lint/a11y/useMediaCaption: a received video has no captions
        <video ref={player} src={address} controls autoPlay playsInline onError={giveUp} style={FILLING} />
      )}
    </Lightbox>
  );
}

const FILLING = { flex: 1, width: '100%', minHeight: 0, border: 0, objectFit: 'contain' } as const;
