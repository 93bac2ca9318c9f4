/** Dormant: the script that a new mini-app begins with, in an editor that no screen shows yet. */
export const HELLO_WORLD_APP = `// O seu primeiro mini-app do Vorla.
// chat.ready diz quem está usando e em que canal; chat.compose põe um texto no campo de mensagem.
chat.ready.then(({ user, channel }) => {
  const title = document.createElement('h2');
  title.textContent = 'Olá, ' + user.name + '!';

  const place = document.createElement('p');
  place.textContent = channel ? 'Você está em ' + channel.name + '.' : 'Você está fora de um canal.';

  const button = document.createElement('button');
  button.textContent = 'Dizer oi';
  button.onclick = () => {
    chat.compose('Oi, pessoal!');
    chat.notify('O seu oi está no campo de mensagem.');
  };

  document.body.append(title, place, button);
});
`;
