import type { ReactNode } from 'react';
import { View } from 'react-native';
import type { ProductApi } from '../../../api/ProductApi';
import { Outcome } from '../../../ui/Outcome';
import { styles, useStyles } from '../../../ui/theme';
import { FormPage } from '../form';

/** What both views of the quiz sheet receive. */
export interface QuizViewProps {
  api: ProductApi;
  roomId: string;
  /** With its "#". */
  channel?: string;
  canEdit: boolean;
  /** Shows the other view. */
  onSwitch(): void;
  onClose(): void;
}

interface Props extends Pick<QuizViewProps, 'channel' | 'onClose'> {
  title: string;
  note?: string;
  /** Shown in place of the note. */
  error?: string;
  /** Without buttons the page has no footer. */
  buttons?: ReactNode;
  children: ReactNode;
}

export function QuizPage({ title, channel, onClose, note, error, buttons, children }: Props) {
  const s = useStyles(makeStyles);
  const foot = buttons && (
    <>
      <Outcome note={error ? '' : note} error={error} />
      <View style={s.buttons}>{buttons}</View>
    </>
  );
  return (
    <FormPage icon="zap" brand="ZEMBAROO" title={title} sub={channel} foot={foot} onClose={onClose}>
      {children}
    </FormPage>
  );
}

const makeStyles = styles(() => ({ buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 } }));
