/*
 * Shows sanction notices one at a time above the app's content. A poll stores the unacknowledged
 * ones with the session, and the first of them is drawn; acknowledging it removes it from that
 * list and brings up the next. Contesting opens the tickets sheet, loaded on demand. Texts and the
 * right to contest are judged by the server's clock, not the device's.
 */
import { useState } from 'react';
import { ScrollView, Text, View } from 'react-native';
import type { SanctionNotice } from '../../api/safety';
import type { AppContext, SheetProps } from '../../app/context';
import { share } from '../../base/share';
import { counted } from '../../base/strings';
import { Botao } from '../../ui/Botao';
import { Icon } from '../../ui/Icon';
import { ink } from '../../ui/ink';
import { sheetOnDemand } from '../../ui/onDemand';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import { useEvery } from '../../ui/useEvery';
import { useKept } from '../../ui/useKept';
import { canContest, NOTICE_POLL_MS, noticeText } from '../sanctions';
import { textStyles } from './textStyles';

/**
 * The loader wants a default export, and the sheet is a named one, hence the wrapping.
 */
const Tickets = sheetOnDemand<SheetProps>(async () => ({ default: (await import('./TicketsSheet')).TicketsSheet }));

/**
 * One shared array, so that the starting value is the same object in each render.
 */
const NONE: SanctionNotice[] = [];

/** The first notice of the staff that the user has not acknowledged. */
export function NoticeBanner({ app }: { app: AppContext }) {
  const { api, session } = app;
  // Cached beyond the unmount, or its late return would cause a layout shift with each change of tabs.
  const [notices, setNotices] = useKept(session, 'notices', NONE);
  // Held here and not in the banner, so the sheet stays open when its notice goes away.
  const [contesting, setContesting] = useState(false);
  useEvery(NOTICE_POLL_MS, async (stale) => {
    // Caught here, so that a failure is not retried sooner.
    const all = await api.myNotices().catch(() => undefined);
    // A failed poll yields undefined and leaves the known notices in place; an empty list from the
    // server does clear them.
    if (all && !stale())
      setNotices((before) =>
        share(
          before,
          all.filter(({ acked }) => !acked),
        ),
      );
  });
  const ack = async (id: number) => {
    await api.ackNotice(id);
    // Runs only after the server has accepted the acknowledgement. If the call fails, the notice
    // stays and the failure reaches the caller's action.
    setNotices((before) => before.filter((notice) => notice.id !== id));
  };
  const [first] = notices;
  return (
    <>
      {first && (
        <Banner
          // Remounts the buttons for the next notice, so that a double tap acknowledges only one.
          key={first.id}
          notice={first}
          now={session.serverNow()}
          more={notices.length - 1}
          onAck={() => ack(first.id)}
          onContest={() => setContesting(true)}
        />
      )}
      {contesting && <Tickets app={app} open onClose={() => setContesting(false)} />}
    </>
  );
}

interface BannerProps {
  notice: SanctionNotice;
  now: number;
  /**
   * How many notices wait behind this one: with three in the list it is 2, and 0 hides the
   * counter.
   */
  more: number;
  onAck(): Promise<void>;
  onContest(): void;
}

/**
 * Uses a single `now` for the text and the contest button, so the two can't disagree about whether
 * the sanction has ended.
 */
function Banner({ notice, now, more, onAck, onContest }: BannerProps) {
  const [s, x, t] = [useStyles(makeStyles), useStyles(textStyles), useTheme()];
  // The button is disabled while the acknowledgement is under way, and works again if it fails.
  const { busy, run } = useAction();
  // Losing the account, for a time or for good, gets the danger colour; everything else gets the
  // warning colour.
  const tint = notice.kind === 'suspender' || notice.kind === 'banir' ? t.de : t.wa;
  const color = ink(tint, t);
  // Two hex digits are appended as the alpha of the background, so the tint must be a six-digit
  // hex colour.
  return (
    <View role="alert" aria-live="assertive" style={[s.banner, { borderColor: tint, backgroundColor: `${tint}14` }]}>
      <Icon n="shield" s={20} c={color} />
      <View style={[x.fill, s.said]}>
        <ScrollView tabIndex={0} style={s.text}>
          <Text style={x.body}>{noticeText(notice, now)}</Text>
        </ScrollView>
        <View style={[x.row, s.buttons]}>
          <Botao small primary tint={color} label="Entendi" disabled={busy} onPress={() => run(onAck)} />
          {canContest(notice, now) && <Botao small tint={color} label="Contestar" onPress={onContest} />}
          {more > 0 && <Text style={x.small}>+{counted(more, 'aviso')}</Text>}
        </View>
      </View>
    </View>
  );
}

/**
 * The height of the text is capped and the rest scrolls, so a long reason can't push the buttons
 * off the screen.
 */
const makeStyles = styles((t) => ({
  banner: { flexDirection: 'row', gap: 10, margin: 10, padding: 12, borderWidth: 1, borderRadius: t.radius },
  said: { gap: 8 },
  text: { maxHeight: 140 },
  buttons: { flexWrap: 'wrap' },
}));
