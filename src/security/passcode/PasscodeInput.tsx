import { TextInput } from "react-native";
import type { CorrectableInput as Contract } from "@/ui/fields/CorrectableInput.types";

export const PasscodeInput: Contract = TextInput;
