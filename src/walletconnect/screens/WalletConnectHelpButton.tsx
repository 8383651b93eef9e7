import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { useModalToggle } from "@/ui/confirm/useModalToggle";
import { LineIcon } from "@/ui/icons/LineIcon";
import { Dialog } from "@/ui/layer/Dialog";
import { Text } from "@/ui/text/Text";

/** Explains how to connect a DApp. */
export function WalletConnectHelpButton({ tintColor = "" }: { tintColor?: string }) {
  const { t } = useTranslation("dappConnection");
  const { colorScheme } = useColorMode();
  const [isOpen, { on: open, off: close }] = useModalToggle();
  const title = t("help.title");
  return (
    <>
      <IconTouch aria-label={title} onPress={open}>
        <LineIcon name="help" size={24} color={tintColor} />
      </IconTouch>
      <Dialog
        visible={isOpen}
        label={title}
        onBack={close}
        buttons={<Button onPress={close}>OK</Button>}
      >
        <Text variant="h3" role="heading" style={{ color: colorScheme.lightestGray }}>
          {title}
        </Text>
        <Text variant="body">{t("help.message")}</Text>
      </Dialog>
    </>
  );
}
