import { toTab } from '../e2e/people';
import { SIGN_IN, walk } from '../e2e/screens';
import { inChromium, phonePage } from './inChromium';
import { watchScripts } from './scripts';

/** The source files that are loaded lazily: on demand, or once the first list of rooms has come. */
const LATER = [
  // Calls, the editor, partner networks, family and staff.
  /^\/src\/(calls|media|irc|safety)\//,
  /^\/node_modules\/(livekit-client|html2canvas-pro)\//,
  // Tables that no screen reads.
  /^\/src\/(channels\/(permission|customRoles)|community\/(appPermissions|miniApps)|chat\/layoutModel|crypto\/pinVault|account\/(oauth|developerAccount))/,
];

/** The exceptions, which are needed at once, by their reason. */
const AT_ONCE = {
  'the session reads lines and state with it':
    /calls\/(privateCalls|clips|questions|programme|radio|tv|youtube)\.|irc\/(channelLinks|codec)\.|media\/(mediaType|albums|fileNames|profilePhoto)\./,
  'pictures are shown with it': /\/(setupMidia|wholeMedia|photoTags)\./,
  'signing out needs it at any moment': /\/(deviceKeys|savedPrefs)\./,
  'it starts the rest, or holds it once it has come': /\/(usePartnerNetworks|pluggedIn)\./,
  "the family's time counts from the first moment": /\/(useFamilyBeat|UsageBeat|familyApi|familyEntry)\./,
  'it shows above every tab': /\/(FamilyLockBar|NoticeBanner|textStyles)\.|safety\/(sanctions|wording)\./,
  'the sign-in links to the terms': /\/LegalLinks\./,
  'a request is written with it': /safety\/(auditQuery|blocks)\./,
};

const isEarly = (source: string): boolean =>
  LATER.some((files) => files.test(source)) && !Object.values(AT_ONCE).some((files) => files.test(source));

/** The script that the sign-in loads, and all that is loaded while the lists wait for nothing but the first sync. */
export const loading = inChromium(
  async ({ url }, window) => {
    const page = await phonePage(window);
    const loaded = watchScripts(page);
    await page.route(/\/sync\?/, () => {});
    await page.goto(url, { waitUntil: 'networkidle' });
    const signIn = loaded();

    await Promise.all([page.waitForRequest(/\/sync\?/), walk(page, SIGN_IN.slice(0, -1))]);
    for (const tab of ['Conversas', 'Canais']) {
      await toTab(page, tab);
      await page.getByRole('heading', { name: tab, exact: true }).waitFor();
    }
    const { size, sources } = loaded();
    const early = sources.filter(isEarly);
    for (const source of early) console.error(`loaded too early: ${source}`);
    return [
      ['sign-in page, script in KB', signIn.size, 190],
      ['before the first list of rooms, script in KB', size],
      ['before the first list of rooms, files that could wait', early.length, 0],
    ];
  },
  { demo: true },
);
