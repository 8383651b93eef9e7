import { useNavigation } from "@react-navigation/native";
import { useRef, useState } from "react";
import type { RemitTemplateForm } from "./useRemitTemplateForm";

type Saving<T> = {
  template: RemitTemplateForm;
  save: () => Promise<T>;
  onSaved: (saved: T) => void;
};

/** Saves a form once at a time and leaves its screen. What the service refuses shows at the fields. */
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
      // The user may have gone elsewhere meanwhile.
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
