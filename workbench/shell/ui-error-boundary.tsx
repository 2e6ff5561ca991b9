/*
 * Catches what its children throw while rendering and shows a result page with one button instead.
 * The failure ends in two ways: the button clears it and calls `onReset`, or the parent passes a
 * new `resetKey`.
 */
import { Button, Result } from "antd";
import { Component, type ErrorInfo, type ReactNode } from "react";
import { errorMessageOr } from "../shared/requests/error-message";

interface Props {
  resetLabel?: string;
  onReset: () => void;
  /** A new value clears the failure and builds the guarded part again. */
  resetKey?: string;
  children: ReactNode;
}

interface State {
  error: Error | undefined;
  resetKey: string | undefined;
}

export class UiErrorBoundary extends Component<Props, State> {
  override state: State = { error: undefined, resetKey: this.props.resetKey };

  static getDerivedStateFromError(error: unknown): Partial<State> {
    // A thrown value may be anything, even `null`; wrapping it keeps `render` from taking it for
    // no failure.
    return { error: error instanceof Error ? error : new Error(String(error)) };
  }

  /**
   * React calls this before every render, so the last key is kept in the state: only a changed one
   * clears the error, and the render that shows the failure keeps it.
   */
  static getDerivedStateFromProps(props: Props, state: State): Partial<State> | null {
    return props.resetKey === state.resetKey ? null : { error: undefined, resetKey: props.resetKey };
  }

  override componentDidCatch(error: unknown, details: ErrorInfo) {
    console.error("Unhandled UI error", error, details);
  }

  private readonly reset = () => {
    this.setState({ error: undefined });
    this.props.onReset();
  };

  override render() {
    const { error } = this.state;
    if (!error) return this.props.children;
    return (
      <Result
        status="error"
        title="页面渲染失败"
        subTitle={errorMessageOr(error, "这个页面暂时无法显示，其他页面不受影响。")}
        extra={
          <Button type="primary" onClick={this.reset}>
            {this.props.resetLabel ?? "返回应用"}
          </Button>
        }
      />
    );
  }
}
