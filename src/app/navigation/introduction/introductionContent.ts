/*
 * Defines the introduction's slides as data, pairing translation keys with a picture component
 * that Introduction renders.
 */
import type { ComponentType } from "react";
import type { PathIn } from "@/i18n/keys";
import { EasyIcon } from "./EasyIcon";
import { InstantIcon } from "./InstantIcon";
import { SecureIcon } from "./SecureIcon";

type IntroductionStep = {
  step: "Security" | "NonCustodial" | "Ecosystem";
  title: PathIn<"common">;
  text: PathIn<"common">;
  Picture: ComponentType<{ size: number }>;
};

/**
 * Array order is display order, and the last entry gets the finishing button. Each step must be
 * unique, as it serves as the React key of a progress bar.
 */
export const INTRODUCTION_CONTENT: readonly IntroductionStep[] = [
  {
    step: "Security",
    title: "quantumResistantSecurity",
    text: "quantumResistantSecurityDescription",
    Picture: SecureIcon,
  },
  {
    step: "NonCustodial",
    title: "nonCustodial",
    text: "nonCustodialDescription",
    Picture: InstantIcon,
  },
  {
    step: "Ecosystem",
    title: "norvaneVexaEcosystem",
    text: "norvaneVexaEcosystemDescription",
    Picture: EasyIcon,
  },
];
