/*
 * Shows a menu in a sheet and keeps the submenus and forms opened from it as a stack of pages, of
 * which the last is visible. Pressing a row pushes a page or runs an action; the back button pops
 * one. Rows and forms run their work through the same act, so they share the busy flag that
 * disables them and the error below the page.
 */
import { useEffect, useState } from 'react';
import { ScrollView, View } from 'react-native';
import { Btn, Field } from '../../ui/form/controls';
import { keepFocus } from '../../ui/keepFocus';
import { Label } from '../../ui/Label';
import { Outcome } from '../../ui/Outcome';
import { Paragraph } from '../../ui/Paragraph';
import { Sheet } from '../../ui/Sheet';
import { SheetHead } from '../../ui/SheetHead';
import { styles, useStyles } from '../../ui/theme';
import type { MenuForm, MenuItem, MenuRecord } from '../menuItem';
import { useMenuAction } from '../services/useMenuAction';
import { ActionRow } from './ActionRow';

interface Props {
  open: boolean;
  title: string;
  items: MenuItem[];
  onClose(): void;
}

/** The app's action menu. Submenus and forms open in its place; it closes once something was done. */
export const MenuSheet = ({ open, ...menu }: Props) => open && <Menu {...menu} />;

/**
 * Told apart by run, which a form has and a list of items must not have.
 */
type Page = { title: string; items: MenuItem[] } | MenuForm;

function Menu({ title, items, onClose }: Omit<Props, 'open'>) {
  const s = useStyles(makeStyles);
  // Holds the pages above the first one, which comes straight from the props. From a submenu,
  // depth 1, a form makes it 2, and going back cuts it to 1 again.
  const [pages, setPages] = useState<Page[]>([]);
  const { busy, error, act, clear } = useMenuAction(onClose);
  const page = pages.at(-1) ?? { title, items };
  const depth = pages.length;
  // Runs again at each change of depth, and hands what keepFocus returns to React as the clean-up.
  // The first page is left alone.
  useEffect(() => (depth ? keepFocus() : undefined), [depth]);

  // An error belongs to the page it arose on, so it is cleared before another is shown.
  const show = (next: Page[]) => {
    clear();
    setPages(next);
  };
  // The order decides: an item with a submenu or a form opens it, and its onPress isn't called.
  const press = ({ label, sub, ask, onPress }: MenuRecord) => {
    if (sub) show([...pages, { title: label, items: sub }]);
    else if (ask) show([...pages, ask]);
    else act(() => onPress?.());
  };

  // The key on the ScrollView mounts each depth anew, so a page starts at the top and a form
  // starts with its own initial text.
  return (
    <Sheet open onClose={onClose} label={page.title} height="auto">
      <SheetHead title={page.title} onBack={depth ? () => show(pages.slice(0, -1)) : undefined} />
      <ScrollView key={depth} keyboardShouldPersistTaps="handled" style={s.page}>
        {'run' in page ? (
          <Form form={page} busy={busy} act={act} />
        ) : (
          page.items.map((item, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: rows have no state, and gaps no name.
            <Row key={at} item={item} disabled={busy} onPress={press} />
          ))
        )}
      </ScrollView>
      {!!error && (
        <View style={s.error}>
          <Outcome error={error} />
        </View>
      )}
    </Sheet>
  );
}

/**
 * The separator is a plain string and has to be ruled out before any property of the item is read.
 */
function Row({ item, ...action }: { item: MenuItem; disabled: boolean; onPress(item: MenuRecord): void }) {
  const s = useStyles(makeStyles);
  if (item === 'sep') return <View style={s.gap} />;
  if (item.header) return <Label style={s.header}>{item.label}</Label>;
  return <ActionRow item={item} {...action} />;
}

interface FormProps {
  form: MenuForm;
  busy: boolean;
  act(action: () => unknown): void;
}

function Form({ form, busy, act }: FormProps) {
  const s = useStyles(makeStyles);
  const { text, field = '', noField, required, danger, confirm, initial = '', run } = form;
  const [typed, setTyped] = useState(initial);
  // The check sits inside act, so an empty required field ends as an error in the sheet and leaves
  // it open. Blanks don't count: "  " is trimmed to "". Without a field, run receives the trimmed
  // initial text.
  const send = () =>
    act(() => {
      const value = typed.trim();
      if (required && !value) throw new Error('preencha o campo');
      return run(value);
    });
  return (
    <View style={s.form}>
      {!!text && <Paragraph>{text}</Paragraph>}
      {!noField && (
        <>
          <Label>{field}</Label>
          <Field autoFocus label={field} value={typed} onChangeText={setTyped} onSubmitEditing={send} />
        </>
      )}
      <Btn kind={danger ? 'danger' : 'p'} label={busy ? 'Aguarde…' : confirm} disabled={busy} onPress={send} />
    </View>
  );
}

/**
 * The page is as tall as its content up to 560, and scrolls beyond that.
 */
const makeStyles = styles((t) => ({
  page: { flexGrow: 0, flexShrink: 1, maxHeight: 560 },
  gap: { height: 8, backgroundColor: t.bg },
  header: { paddingHorizontal: 20, paddingTop: 14, paddingBottom: 6 },
  form: { gap: 12, paddingHorizontal: 20, paddingTop: 4, paddingBottom: 12 },
  error: { paddingHorizontal: 20, paddingVertical: 10 },
}));
