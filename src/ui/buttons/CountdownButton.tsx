import { Button, type ButtonProps } from "./Button";

type Props = Omit<ButtonProps, "children"> & {
  /** How long it still rests, from `useCountdown`. */
  seconds: number;
  caption: string;
  /** Its caption meanwhile. */
  restingCaption: string;
};

/** For what may be asked for again only after a while: another code, a fresh status. */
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
