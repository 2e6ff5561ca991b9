import { Component, type ReactNode } from "react";

interface Props {
  fallback: ReactNode;
  children: ReactNode;
}

interface State {
  failed: boolean;
  children: ReactNode;
}

/** Keeps odd data from taking more off the screen than the part that shows it. New content is tried again. */
export class RenderGuard extends Component<Props, State> {
  override state: State = { failed: false, children: undefined };

  static getDerivedStateFromError = (): Partial<State> => ({ failed: true });

  static getDerivedStateFromProps = ({ children }: Props, state: State): State | null =>
    children === state.children ? null : { failed: false, children };

  override render() {
    return this.state.failed ? this.props.fallback : this.props.children;
  }
}
