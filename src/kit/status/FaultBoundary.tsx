import { Component, type ReactNode } from "react";
import { ErrorState } from "./StateMessage";

/** An error while drawing stays in here, and the rest of the window lives on. React wants a class for this. */
export class FaultBoundary extends Component<{ children: ReactNode }, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override render() {
    if (!this.state.hasFailed) return this.props.children;
    return (
      <ErrorState
        title="Something went wrong while this was being shown."
        onRetry={() => this.setState({ hasFailed: false })}
        className="m-auto"
      />
    );
  }
}
