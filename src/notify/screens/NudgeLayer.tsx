/*
 * Wraps the app's content in a shakeable view and listens for nudges for as long as it is mounted.
 * Each nudge replaces the toast of the one before, is announced to screen readers and gives
 * feedback. Pressing the toast leads to the room it came from. The `hide` variable inside the
 * effect is the link between these steps: it refers to the latest toast.
 */
import { type ReactNode, useEffect } from 'react';
import { AccessibilityInfo, Pressable, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { AppContext } from '../../app/context';
import { pluggedIn } from '../../calls/services/pluggedIn';
import { Shakeable } from '../../platform/views/Shakeable';
import { Icon } from '../../ui/Icon';
import { showOverAll } from '../../ui/Toast';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { nudgeToastText } from '../nudge';
import { nudgeSentFeedback } from '../services/nudgeFeedback';

const TOAST_MS = 5000;

/** Shakes its children when a friend sends a nudge, and shows a toast with the friend's name. */
export function NudgeLayer({ app: { session, nav }, children }: { app: AppContext; children: ReactNode }) {
  useEffect(() => {
    // Starts as a function that does nothing, so the first nudge and the cleanup can call it
    // without a check.
    let hide = () => {};
    const stop = session.onNudge(({ roomId, fromName }) => {
      const text = nudgeToastText(fromName);
      // The toast goes first, then a call in progress is minimised, then the room opens. With no
      // call there is nothing to minimise and the room opens directly.
      const open = () => {
        hide();
        // The call's screen would cover the room.
        pluggedIn(session).get()?.isMinimised.set(true);
        nav.openRoom(roomId);
      };
      // Must come before the next assignment, which overwrites the handle: the older toast could
      // then no longer be removed from here.
      hide();
      hide = showOverAll((inLayer) => <NudgeToast text={text} inLayer={inLayer} onPress={open} />, TOAST_MS);
      AccessibilityInfo.announceForAccessibility(text);
      nudgeSentFeedback();
    });
    // Stops listening before hiding, so no new toast can follow the one removed.
    return () => {
      stop();
      hide();
    };
  }, [session, nav]);
  return <Shakeable>{children}</Shakeable>;
}

function NudgeToast({ text, inLayer, onPress }: { text: string; inLayer: boolean; onPress(): void }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const { top } = useSafeAreaInsets();
  // The safe area's inset is added only inside a layer: with an inset of 47 the toast sits at 55
  // there, and at 8 elsewhere.
  return (
    <View role="alert" style={[s.place, { top: 8 + (inLayer ? top : 0) }]}>
      <Pressable
        role="button"
        aria-label={text}
        accessibilityHint="Abre a conversa"
        onPress={onPress}
        style={({ pressed }) => [s.toast, pressed && s.pressed]}
      >
        <View style={s.tile}>
          <Icon n="zap" s={18} c={t.wa} />
        </View>
        <Text numberOfLines={2} style={s.text}>
          {text}
        </Text>
        <Text style={s.open}>Abrir</Text>
      </Pressable>
    </View>
  );
}

/**
 * `box-none` lets touches beside the toast reach what is below, as the container spans the width
 * even where the toast stops at 520.
 */
const makeStyles = styles((t) => ({
  place: { position: 'absolute', left: 12, right: 12, zIndex: 1, alignItems: 'center', pointerEvents: 'box-none' },
  toast: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    width: '100%',
    maxWidth: 520,
    padding: 12,
    borderWidth: 1,
    borderColor: t.wa,
    borderRadius: t.radius,
    backgroundColor: t.card,
    boxShadow: '0 4px 16px #00000033',
  },
  pressed: { opacity: 0.85 },
  tile: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 34,
    height: 34,
    borderRadius: 17,
    backgroundColor: `${t.wa}24`,
  },
  text: { flex: 1, fontFamily: t.font, fontSize: 14.5, fontWeight: '600', color: t.fg },
  open: { fontFamily: t.font, fontSize: 14, fontWeight: '700', color: t.prt },
}));
