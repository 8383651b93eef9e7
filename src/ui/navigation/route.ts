import type { NativeStackNavigationOptions } from "@react-navigation/native-stack";
import type { ComponentType } from "react";
import type { ColorMode } from "@/base/theme/palette";
import type { TextKey } from "@/i18n/keys";

export type RouteOf<Params = Record<string, unknown>> = {
  component: ComponentType;
  /** Without a title, the screen has no header. */
  title: TextKey | undefined;
  /** For a screen that looks the same in light and dark mode. */
  colorMode?: ColorMode;
  /** False hides the back button and disables swiping back. */
  hasWayBack?: boolean;
  /** Keeps rendering and updating while other screens cover it. */
  staysLive?: boolean;
  /**
   * Lets a browser reopen the screen after a reload. The parameters named here appear in its address bar and history,
   * so they must only be IDs or the like, such as a token's symbol. Screens that show a secret or are a step of a flow
   * must have no path at all. Anyone can send the user a link with made-up IDs, so the screen must be able to handle an
   * unknown one.
   *
   * Use "home" for a screen that sends something. After a reload, users then see on the home screen what became of it,
   * instead of finding the form again and sending it twice.
   */
  path?: readonly (keyof NonNullable<Params> & string)[] | "home";
  /** The screen also opens from a path that lacks some or all of its IDs. */
  allowsMissingIds?: boolean;
  /** The rest of the header, such as a title that depends on the parameters, or a control on the right. */
  options?(params: Partial<NonNullable<Params>>): NativeStackNavigationOptions;
};

/**
 * Describes a feature's screens, usually in a `screens/routes.ts` next to them: the name, the parameters (plain data,
 * never a secret), and the component, which is loaded on first use.
 */
export type RoutesOf<Params> = { [Name in keyof Params]: RouteOf<Params[Name]> };
