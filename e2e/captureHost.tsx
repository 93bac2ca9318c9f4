// Shows the camera and the gallery, which no screen of the app opens, and lists what they hand on.
import { useState } from 'react';
import { AppRegistry } from 'react-native';
import type { MidiaEscolhida } from '../src/media/galleryItems';
import { CriarCamera } from '../src/media/screens/CriarCamera';
import { CriarGaleria } from '../src/media/screens/CriarGaleria';
import { lerMidia } from '../src/media/services/lerMidia';
import { dressPage } from '../src/platform/page';
import type { PickedMedia } from '../src/platform/pickAttachment';

/**
 * Stands in for the app around both screens: the mode picks the camera or the gallery, and any
 * other mode, such as the empty one after closing, lists the media read last.
 */
function Host() {
  // The last part of the address picks the first screen: a path ending in /story opens the camera.
  const [mode, setMode] = useState(location.pathname.split('/').at(-1));
  const [read, setRead] = useState<PickedMedia[]>([]);
  const close = () => setMode('');
  // Reads everything before leaving the screen. Promise.all keeps the order of choice, so the list
  // shows it too.
  const take = async (chosen: MidiaEscolhida[]) => {
    setRead(await Promise.all(chosen.map(lerMidia)));
    close();
  };
  if (mode === 'post' || mode === 'video') {
    return <CriarGaleria modo={mode} onFechar={close} onCamera={() => setMode('story')} onAvancar={take} />;
  }
  if (mode === 'story' || mode === 'live') {
    return (
      <CriarCamera
        modo={mode}
        onFechar={close}
        onAjustes={close}
        onGaleria={() => setMode('post')}
        onCapturar={(captura) => take([captura])}
      />
    );
  }
  return read.map(({ blob, uri }) => (
    <figure key={uri} aria-label={`${blob.name} ${blob.type}`}>
      {blob.type.startsWith('video/') ? (
        <video src={URL.createObjectURL(blob)} autoPlay muted />
      ) : (
        <img src={uri} alt="" />
      )}
    </figure>
  ));
}

dressPage({});
AppRegistry.registerComponent('host', () => Host);
// On the web the root is an element, which React Native's own types do not accept, hence the cast.
AppRegistry.runApplication('host', { rootTag: document.getElementById('root') } as never);
