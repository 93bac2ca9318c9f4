import { Component, type ReactNode } from 'react';
import { ignore } from '../base/ignore';
import { renewPage } from '../platform/browser/renewPage';
import { Failed } from './Failed';

interface Props {
  /** The fallback for children that threw. */
  instead(retry: () => void): ReactNode;
  /** Reset key: after a fault, the children are drawn again when this changes. */
  about?: unknown;
  children: ReactNode;
}

/** Error boundary: a fault takes down only these children. React still logs it to the console. */
export class Guard extends Component<Props, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError = () => ({ failed: true });

  override componentDidUpdate({ about }: Props) {
    if (this.state.failed && about !== this.props.about) this.reset();
  }

  reset = () => this.setState({ failed: false });

  retry = () => {
    this.reset();
    ignore(renewPage());
  };

  override render() {
    return this.state.failed ? this.props.instead(this.retry) : this.props.children;
  }
}

export const NOT_OPENED = 'Não deu para abrir esta tela. Confira a conexão e tente de novo.';

/** Error boundary for a screen that can't be loaded, or that throws. */
export function ScreenGuard({ onBack, children }: { onBack?(): void; children: ReactNode }) {
  return <Guard instead={(retry) => <Failed text={NOT_OPENED} onRetry={retry} onBack={onBack} />}>{children}</Guard>;
}
