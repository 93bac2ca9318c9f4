/*
 * Renders what is known of one app as title and text pairs, some computed from the app and some
 * fixed, each as a labelled paragraph.
 */
import { appFeatures, appPermissionsText } from '../../channels/channelApps';
import type { AppEntry } from '../../community/apps';
import { Labelled } from '../../ui/Labelled';
import { Paragraph } from '../../ui/Paragraph';

/** What somebody should know of an app before they install it. */
export function AppDetail({ app }: { app: AppEntry }) {
  // Missing permissions get a sentence of their own, whereas an empty `appFeatures` result drops
  // out, title included, at the `!!text` test below.
  const facts: [string, string][] = [
    ['O que adiciona', appFeatures(app)],
    ['O que pode fazer', appPermissionsText(app) || 'Nada além de abrir na tela.'],
    [
      'Revisado pela equipe',
      'Só funciona com as permissões que a equipe aprovou. Não lê as suas conversas nem a sua conta.',
    ],
    ['Onde vale', 'Para você, em todas as suas conversas. Para ligar num canal: Configurações do canal › Apps.'],
  ];
  return facts.map(
    ([title, text]) =>
      !!text && (
        <Labelled key={title} label={title}>
          <Paragraph>{text}</Paragraph>
        </Labelled>
      ),
  );
}
