import { Button, type ButtonProps } from "./Button";

type Props = Omit<ButtonProps, "children"> & {
  /** Seconds until the button can be pressed again, from `useCountdown`. */
  seconds: number;
  caption: string;
  /** The caption during the countdown. */
  restingCaption: string;
};

/** For actions that can only be repeated after a while, such as sending another code or checking a status. */
export const CountdownButton = ({
  seconds,
  caption,
  restingCaption,
  disabled = false,
  ...rest
}: Props) => (
  <Button {...rest} disabled={disabled || seconds > 0}>
    {seconds > 0 ? restingCaption : caption}
  </Button>
);
