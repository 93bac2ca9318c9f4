import { Component, type ReactNode } from 'react';
import { Failed } from './Failed';

interface Props {
  /** Takes the place of children that threw. */
  instead(retry: () => void): ReactNode;
  /** The children are tried again when this changes. */
  about?: unknown;
  children: ReactNode;
}

/** Keeps a fault where it happened; React reports it to the console all the same. */
export class Guard extends Component<Props, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError = () => ({ failed: true });

  override componentDidUpdate({ about }: Props) {
    if (this.state.failed && about !== this.props.about) this.retry();
  }

  retry = () => this.setState({ failed: false });

  override render() {
    return this.state.failed ? this.props.instead(this.retry) : this.props.children;
  }
}

export const NOT_OPENED = 'Não deu para abrir esta tela. Confira a conexão e tente de novo.';

/** A screen that can't be loaded, or that throws, says so in its place. */
export function ScreenGuard({ onBack, children }: { onBack?(): void; children: ReactNode }) {
  return <Guard instead={(retry) => <Failed text={NOT_OPENED} onRetry={retry} onBack={onBack} />}>{children}</Guard>;
}
