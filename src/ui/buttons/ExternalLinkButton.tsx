import { externalLinks } from "@/platform/externalLinks";
import { LineIcon } from "../icons/LineIcon";
import { IconButton } from "./IconButton";

const LinkIcon = ({ color }: { color: string }) => (
  <LineIcon name="externalLink" size={18} color={color} />
);

type Props = {
  /** Without a URL, pressing the button does nothing. */
  url: string | undefined;
  children: string;
};

/** Opens a link outside the app, usually to a block explorer. */
export const ExternalLinkButton = ({ url, children }: Props) => (
  <IconButton
    color="ghost"
    IconRight={LinkIcon}
    onPress={() => url && void externalLinks.open(url).catch(() => undefined)}
  >
    {children}
  </IconButton>
);
