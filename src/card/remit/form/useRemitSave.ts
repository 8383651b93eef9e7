import { useNavigation } from "@react-navigation/native";
import { useRef, useState } from "react";
import type { RemitTemplateForm } from "./useRemitTemplateForm";

type Saving<T> = {
  template: RemitTemplateForm;
  save: () => Promise<T>;
  onSaved: (saved: T) => void;
};

/** Saves a form, one request at a time, and then leaves its screen. Errors are shown in the form. */
export function useRemitSave<T>({ template, save, onSaved }: Saving<T>) {
  const navigation = useNavigation();
  const [isSaving, setIsSaving] = useState(false);
  const isInProgress = useRef(false);
  const run = async () => {
    if (isInProgress.current) return;
    isInProgress.current = true;
    setIsSaving(true);
    try {
      onSaved(await save());
      // The user may have left the screen in the meantime.
      if (navigation.isFocused() && navigation.canGoBack()) navigation.goBack();
    } catch (error) {
      template.applyServerError(error);
    } finally {
      isInProgress.current = false;
      setIsSaving(false);
    }
  };
  return { isSaving, save: () => void run() };
}
