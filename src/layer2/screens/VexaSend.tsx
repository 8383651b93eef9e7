import { useIsFocused, useNavigation, useRoute, type RouteProp } from "@react-navigation/native";
import { useCallback, useLayoutEffect, useRef, useState } from "react";
import { StyleSheet, View } from "react-native";
import { shortenAddress } from "@/base/addresses/addresses";
import { formatBalanceDisplay, formatNumber } from "@/base/amounts/formatNumber";
import type { NetworkMode } from "@/base/config/networkModes";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { hasFailed, isUnavailable } from "@/base/query/useApiState";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { AddressField } from "@/send/form/AddressField";
import { AmountField } from "@/send/form/AmountField";
import { FormSection } from "@/send/form/FormSection";
import { SendAssetSelector, type SendAssetOption } from "@/send/form/SendAssetSelector";
import { SendFeeSection } from "@/send/form/SendFeeSection";
import { SendFormOverviewSection } from "@/send/form/SendFormOverviewSection";
import { SendFormPage, type SendFormHandle } from "@/send/form/SendFormPage";
import { withPoint } from "@/send/form/typedAmount";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { fieldStyle } from "@/ui/fields/formStyle";
import { Text } from "@/ui/text/Text";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useVexaAccount, type VexaAccount } from "@/user/layer2/useVexaStore";
import {
  createSendVexaFormSchema,
  getVexaSendAmountPrecision,
  getVexaSendMaxAmount,
  getVexaSendRemainingBalance,
  hasInsufficientVexaGas,
  isVexaSendDisabled,
} from "../send/sendRules";
import { useEstimatedVexaFee, useVexaTokenDecimals } from "../send/useVexaFees";
import type { VexaTransactionSummaryParams } from "../send/vexaTransfer";
import { isVexaBalanceKnown, useSyncedVexaAccount } from "../useSyncedVexaAccount";
import {
  findVexaTokenBalance,
  getVexaAsset,
  getVexaAssetSymbol,
  getVexaTokenContract,
  isVexaNativeAsset,
  VEXA_TOKEN_ASSET_IDS,
} from "../vexaAssets";
import { useVexaTokenBalancesQuery } from "../vexaQueries";
import { NoVexaAccount } from "./NoVexaAccount";
import type { VexaRoutes } from "./routes";

/** The form for a payment on the layer-2 chain. Nothing is sent from here. */
export function VexaSend() {
  const { t } = useTranslation("vexa");
  const name = useCurrentAccount()?.name;
  const vexaAccount = useVexaAccount(name);
  if (!name || !vexaAccount) return <NoVexaAccount text={t("send.accountUnavailable")} />;
  return <SendForm key={vexaAccount.address} name={name} vexaAccount={vexaAccount} />;
}

const COIN = "VEXA";
const UNKNOWN = "—";

/**
 * The assets that can be sent: the coin, and the tokens that the service lists for the account. The selected one is
 * always included.
 */
function useAssets({ address, balance }: VexaAccount, isKnown: boolean, chosen: string) {
  const networkMode = useCurrentAccountNetworkMode();
  const config = useServerConfigStore((state) => state.serverConfig);
  const balancesQuery = useVexaTokenBalancesQuery(address, useIsFocused());
  const { data } = balancesQuery;
  const entryOf = (symbol: string) =>
    findVexaTokenBalance(data?.tokens, symbol, getVexaTokenContract(symbol, networkMode, config));
  const isListed = (symbol: string) => symbol === COIN || !!entryOf(symbol)?.token.address;
  const optionOf = (symbol: string, amount: string | undefined, isRead: boolean) => ({
    id: symbol,
    symbol,
    balanceText: isRead ? formatBalanceDisplay(amount) : UNKNOWN,
    isNVT: false,
  });
  const tokens = VEXA_TOKEN_ASSET_IDS.map((id) => getVexaAssetSymbol(id, networkMode))
    .filter((symbol) => symbol === chosen || isListed(symbol))
    .map((symbol) => optionOf(symbol, entryOf(symbol)?.balance_formatted, isListed(symbol)));
  return {
    options: [optionOf(COIN, balance, isKnown), ...tokens] satisfies SendAssetOption[],
    entryOf,
    isListed: isListed(chosen),
    hasAnswer: data !== undefined,
    hasFailed: hasFailed(balancesQuery),
  };
}

type Field = "address" | "amount";

function SendForm({ name, vexaAccount }: { name: string; vexaAccount: VexaAccount }) {
  const { params = {} } = useRoute<RouteProp<VexaRoutes, "vexaSend">>();
  const { t } = useTranslation("vexa");
  const form = useRef<SendFormHandle>(null);
  // Scrolls down when the fee section opens. Otherwise, on small phones, the reason why the fee can't be paid would be
  // off the screen.
  const showFee = useCallback((isOpen: boolean) => {
    if (isOpen) form.current?.showEnd();
  }, []);
  const { colorScheme } = useColorMode();
  const navigation = useNavigation();
  const networkMode = useCurrentAccountNetworkMode();
  const accountQuery = useSyncedVexaAccount(name, vexaAccount.address, useIsFocused());
  const isKnown = isVexaBalanceKnown(vexaAccount, accountQuery);

  const [address, setAddress] = useState(params.initialAddress ?? "");
  const [amount, setAmount] = useState("");
  const [touched, setTouched] = useState<Partial<Record<Field, true>>>({});
  const [symbol, setSymbol] = useState(() => {
    const asset = getVexaAsset(params.assetSymbol);
    return asset ? getVexaAssetSymbol(asset.id, networkMode) : COIN;
  });
  const select = (next: string) => {
    setSymbol(next);
    setAmount("");
    setTouched({});
  };
  const tokens = useAssets(vexaAccount, isKnown, symbol);
  // The form may have been opened for a token that the account doesn't have. Only the first response shows that.
  const [answeredOn, setAnsweredOn] = useState<NetworkMode>();
  if (tokens.hasAnswer && answeredOn !== networkMode) {
    setAnsweredOn(networkMode);
    // The response may be late, so don't change the asset if the user has already typed an amount.
    if (!tokens.isListed && amount === "") select(COIN);
  }

  const isNative = isVexaNativeAsset(symbol);
  const token = isNative ? undefined : tokens.entryOf(symbol);
  const contract = token?.token.address;
  const decimalsQuery = useVexaTokenDecimals(contract);
  const tokenDecimals = decimalsQuery.data;
  const amountPrecision = getVexaSendAmountPrecision(isNative, tokenDecimals ?? 18);
  const estimatedFee = useEstimatedVexaFee(isNative);
  const balance = {
    availableBalance: (isNative ? vexaAccount.balance : token?.balance_formatted) ?? "0",
    estimatedFee,
    isNativeAsset: isNative,
    amountPrecision,
  };
  const maxAmount = getVexaSendMaxAmount(balance);
  const isShortOfGas = isKnown && hasInsufficientVexaGas(vexaAccount.balance, estimatedFee);
  const isTokenReady = isNative || (!!contract && tokenDecimals !== undefined);
  const isTokenUnread = tokens.isListed
    ? isUnavailable(decimalsQuery)
    : tokens.hasAnswer || tokens.hasFailed;

  const values = { address, amount };
  const problems = createSendVexaFormSchema(maxAmount, amountPrecision).problemsOf(values);
  const loadErrorKey =
    isTokenUnread || hasFailed(accountQuery) ? "common:networkUnstable" : undefined;
  const amountProblem = isKnown ? problems.amount : loadErrorKey;
  const errors = {
    address: touched.address && problems.address,
    // A balance that's still unknown must not be called too low.
    amount: isTokenUnread
      ? loadErrorKey
      : touched.amount && isTokenReady
        ? amountProblem
        : undefined,
  };
  const change = (field: Field, set: (text: string) => void) => (text: string) => {
    set(text);
    setTouched((all) => ({ ...all, [field]: true }));
  };

  useLayoutEffect(
    () => navigation.setOptions({ title: t("wallet:send.titleWithSymbol", { symbol }) }),
    [navigation, t, symbol],
  );

  const submit = () => {
    setTouched({ address: true, amount: true });
    if (problems.address || problems.amount) return;
    const payment = { recipient: address.trim(), amount: withPoint(amount) };
    const open = (all: VexaTransactionSummaryParams) =>
      navigation.navigate("vexaTransactionSummary", all);
    if (isNative) open({ mode: "native", ...payment });
    else if (contract && tokenDecimals !== undefined) {
      open({
        mode: "token",
        ...payment,
        tokenSymbol: symbol,
        tokenDecimals,
        tokenContractAddress: contract,
      });
    }
  };

  const amountOf = (units: string) =>
    (isNative ? isKnown : tokens.isListed) ? `${formatNumber(units)} ${symbol}` : UNKNOWN;
  const amountCaption = t("wallet:send.amountOfToken", { symbol });
  return (
    <SendFormPage
      ref={form}
      canSend={
        isTokenReady &&
        isKnown &&
        !isShortOfGas &&
        !isVexaSendDisabled({ errors, maxAmount, values })
      }
      onSend={submit}
    >
      <SendAssetSelector options={tokens.options} selectedId={symbol} onSelect={select} />
      <SendFormOverviewSection
        showBalanceInfo={false}
        displayName={shortenAddress(vexaAccount.address)}
        formattedBalance={amountOf(maxAmount)}
      />
      <FormSection>
        <AddressField
          title={t("wallet:send.recipientAddress")}
          placeholder={t("send.recipientAddressPlaceholder")}
          value={address}
          onChangeText={change("address", setAddress)}
          error={errors.address}
          chainType="VEXA"
        />
        <View>
          <Text style={[fieldStyle.label, fieldStyle.above, { color: colorScheme.lightestGray }]}>
            {amountCaption}
          </Text>
          <AmountField
            aria-label={amountCaption}
            placeholder={t("send.amountPlaceholder")}
            value={amount}
            onChangeText={change("amount", setAmount)}
            precision={amountPrecision}
            isShowButtonMaxAmount
            maxAmount={maxAmount}
            hasError={!!errors.amount}
          />
          {errors.amount && <FieldMessage>{t(errors.amount)}</FieldMessage>}
          <View style={styles.remaining}>
            <Text variant="caption">
              {t(isNative ? "send.availableLabel" : "tokenDetail.spendableBalance")}
            </Text>
            <Text variant="caption" style={styles.amount}>
              {amountOf(getVexaSendRemainingBalance({ ...balance, amount }))}
            </Text>
          </View>
        </View>
      </FormSection>
      <SendFeeSection
        value={`${estimatedFee} ${COIN}`}
        hasError={isShortOfGas}
        autoExpand={isShortOfGas}
        onExpandedChange={showFee}
        notice={
          isShortOfGas
            ? t("tokenDetail.insufficientVexaForGas", { balance: vexaAccount.balance })
            : t("send.feeNotice", { fee: estimatedFee })
        }
      />
    </SendFormPage>
  );
}

const styles = StyleSheet.create({
  remaining: { flexDirection: "row", justifyContent: "space-between", gap: 12, marginTop: 8 },
  amount: { flexShrink: 1, textAlign: "right" },
});
