/**
 * The notices of the app's own, which no catalogue has words for: `t("own:tryAgain")`. Each language brings its
 * own in `ownNotices.json` beside its catalogue.
 */
export const englishNotices = {
  tryAgain: "Try again",
  notCopied: "This could not be copied",
  cardReceiving: "Receiving {{amount}}",
  cardAnswerUnsure:
    "An earlier answer of yours may have counted. The card's transactions show whether the purchase went through.",
  cardUnseen:
    "You have a card, or an application for one, that was not shown here yet. Look at it first; you can still apply for another one afterwards.",
  pageReady: "The page is ready. Press again to open it.",
  pageBlocked: "The browser blocked the new window",
  feeUnread:
    "The network fee will be paid in {{token}}, as it can't be found out right now what it costs in {{native}}.",
  tokenNotSendable: "This token can't be sent from this account.",
  cameraMissing: "No camera can be used here. A picture of the code works too.",
  password: { show: "Show password", hide: "Hide password" },
  shop: {
    sendTitle: "Buy Mining Machine",
    missing: {
      title: "Insufficient balance",
      subtitle:
        "This account doesn't hold any {{tokenName}}. Acquire {{tokenName}} before paying this order.",
      token: "Token",
      amount: "Amount due",
      balance: "Your balance",
      from: "From",
      to: "To",
      order: "Order",
      note: "{{tokenName}} is an NVT on the Norvane chain. You need a positive {{tokenName}} balance in this account to complete this payment.",
    },
  },
  pageMenu: "Options for this page",
  connect: {
    anotherAccount: "This is asked of another account than the one in use.",
    switchAccount: "Switch to it, and the request still waits here.",
    outsider: "It asks for an account that isn't connected",
    recipient: "Recipient",
    spender: "May spend your tokens",
    contract: "Contract",
    newContract: "A new contract",
    callData: "Call data",
    amount: "Amount",
    unlimited: "Unlimited",
    inBaseUnits: "{{amount}} (in base units)",
    coins: "Coins sent along",
    gasPrice: "Price of gas",
    mostFee: "Fee at most",
    message: "Message",
    domain: "For",
  },
  secondWindow: {
    title: "Norvane Wallet is open in another window",
    message:
      "It runs in one window at a time, so that neither can overwrite what the other has saved. Close the other window and the wallet opens here.",
  },
  storageUnreachable: {
    title: "Your accounts can't be read right now",
    message:
      "This device does not hand over its saved data. Nothing has been changed or lost. Make sure that the disk isn't full and, in a browser, that this site may save data.",
  },
  storageDamaged: {
    title: "Your saved accounts are damaged",
    message:
      "Try again first. If it stays so, you can start anew and bring your accounts back with their recovery phrases. The damaged data is kept on this device.",
    startAnew: "Start anew",
  },
  twoFactorDamaged: {
    title: "The settings of your second factor are damaged",
    message:
      "Try again first. If it stays so, you can start anew: that turns the second factor off until you set it up again. Your accounts stay as they are.",
  },
  passkeyInBrowser: {
    lost: "This browser can't remove a lost passkey. Only your recovery phrase leads back: import it anew in another browser, or here after clearing this site's data.",
    onlyFactor:
      "If you lose your other device, this browser can't remove its passkey: only your recovery phrase, imported anew elsewhere, leads back. Set up an authenticator app too.",
  },
  split: {
    ceiling: "Should it need more transactions, it stops at {{most}} KELV in fees.",
    atCeiling:
      "Finished with {{current}} of {{target}} UTXOs: the split has cost twice the planned fees.",
  },
  earn: {
    lockExtended: "Lock extended by {{days}} days",
    extendFailed: "Extend failed",
    orderFailed: "Failed to create order",
    transferFailed: "WKELV transfer failed",
    refundFailed: "Refund failed",
    onlyPrepared:
      "A preparing step is confirmed. The transaction itself was not sent: start it again to finish.",
    depositNotSent: "Action required — deposit not sent yet",
    waitingForRelay: "In progress — waiting for bridge relay",
    exchange: {
      connected: "Connected wallet",
      dex: "DEX trading",
      dexAbout: "Swap tokens on the decentralized exchange",
      cex: "CEX exchange",
      cexAbout: "Buy or sell tokens on a centralized exchange",
      p2p: "P2P trading",
      p2pAbout: "Trade tokens with other people",
      fiat: "Buy with money",
      fiatAbout: "Buy crypto with your own currency",
      advice: "Check the other side and every detail with care before you trade.",
    },
  },
  vaultMissing: {
    title: "Your keys can't be kept here",
    message:
      "This device gives the wallet no safe place for them, so no account can be made or imported. In a browser, open the wallet over https.",
  },
  addedNetwork: {
    chains:
      "Coins of Ethereum, BNB Smart Chain and Tron can't be used on {{network}}. For them, switch to Mainnet or Testnet2 in the settings.",
    trade:
      "Nothing can be swapped or bought here on {{network}}. Switch to Mainnet or Testnet2 in the settings.",
    purchase: "What you buy here costs real money and arrives on Mainnet, not on {{network}}.",
    bridge:
      "The bridge takes no KELV from {{network}}. Switch to Mainnet or Testnet2 in the settings.",
    card: "The card's service takes no TOVI from {{network}} and pays none there. Switch to Mainnet or Testnet2 in the settings.",
  },
  orderElsewhere:
    "This order is for another network. To pay it, switch the network in the settings.",
  partMissing: {
    title: "This part could not be loaded",
    message: "Check your connection and try again. Nothing you have saved is affected.",
  },
};
