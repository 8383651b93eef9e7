import { TextInput } from "react-native";
import type { CorrectableInput as Contract } from "./CorrectableInput.types";

export const CorrectableInput: Contract = TextInput;
