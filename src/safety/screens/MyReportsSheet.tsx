/*
 * Lists the reports that the user has sent, with the state and outcome of each. The sheet supplies
 * the frame and the explanation, Reports fetches the list and leaves loading, failure and
 * emptiness to Answered, and ReportRow turns the stored ids into labels.
 */
import { Text, View } from 'react-native';
import type { MyReport } from '../../api/safety';
import type { SheetProps } from '../../app/context';
import { shortWhen } from '../../base/dates';
import { dotted } from '../../base/strings';
import { personLabel } from '../../text/nick';
import { Answered } from '../../ui/Answered';
import { Framed } from '../../ui/Framed';
import { SheetPage } from '../../ui/SheetPage';
import { Tag } from '../../ui/Tag';
import { useStyles } from '../../ui/theme';
import { useAnswer } from '../../ui/useAnswer';
import { REPORT_KIND_LABELS, reasonLabel, reportIsClosed, statusLabel } from '../reports';
import { textStyles } from './textStyles';

/** What became of the user's reports. */
export const MyReportsSheet = ({ app, open, onClose }: SheetProps) => (
  <SheetPage
    open={open}
    onClose={onClose}
    height="75%"
    title="Suas denúncias"
    text="A equipe analisa cada denúncia. Quem foi denunciado não sabe quem denunciou."
  >
    <Reports app={app} />
  </SheetPage>
);

/**
 * A component of its own, so that the request belongs to the sheet's content and not to the
 * sheet's frame.
 */
function Reports({ app: { api } }: Pick<SheetProps, 'app'>) {
  // The text is what the user reads when the request fails.
  const answer = useAnswer(() => api.myReports(), true, 'Não deu para carregar agora.');
  return (
    <Answered answer={answer} empty="Você ainda não denunciou nada.">
      {(reports) => (
        <Framed>
          {reports.map((report) => (
            <ReportRow key={report.id} report={report} />
          ))}
        </Framed>
      )}
    </Answered>
  );
}

function ReportRow({ report }: { report: MyReport }) {
  const x = useStyles(textStyles);
  const kind = REPORT_KIND_LABELS[report.kind];
  // The target of a channel report is shown as it stands; for messages and profiles it is a
  // person, and goes through personLabel.
  const target = report.kind === 'channel' ? report.target : personLabel(report.target);
  // Worked out once, because the same words serve the visible texts and the spoken label.
  const [reason, status] = [reasonLabel(report.reason), statusLabel(report.status)];
  // A closed report gets a muted tag, so the ones still waiting stand out.
  const isClosed = reportIsClosed(report);
  // The group is announced as one phrase, such as "Canal geral, Spam ou golpe, Recebida". The
  // outcome is drawn only when it has text.
  return (
    <View role="group" aria-label={`${kind} ${target}, ${reason}, ${status}`} style={x.listRow}>
      <View style={x.row}>
        <Text numberOfLines={1} style={[x.body, x.fill]}>
          <Text style={x.muted}>{kind} · </Text>
          <Text style={x.bold}>{target}</Text>
        </Text>
        <Tag label={status} tone={isClosed ? 'muted' : 'accent'} />
      </View>
      <Text style={x.small}>{dotted(reason, shortWhen(report.created))}</Text>
      {!!report.outcome && <Text style={x.body}>{report.outcome}</Text>}
    </View>
  );
}
