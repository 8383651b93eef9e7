import addressBook from "./addressBook.json";
import card from "./card.json";
import common from "./common.json";
import dappConnection from "./dappConnection.json";
import mining from "./mining.json";
import miningBuy from "./miningBuy.json";
import navigation from "./navigation.json";
import otherAssets from "./otherAssets.json";
import own from "./ownNotices.json";
import remit from "./remit.json";
import settings from "./settings.json";
import trade from "./trade.json";
import tradeAndEarn from "./tradeAndEarn.json";
import vexa from "./vexa.json";
import wallet from "./wallet.json";

export const koreanTexts = {
  common,
  navigation,
  settings,
  wallet,
  vexa,
  trade,
  tradeAndEarn,
  otherAssets,
  dappConnection,
  mining,
  miningBuy,
  addressBook,
  card,
  remit,
  own,
};
