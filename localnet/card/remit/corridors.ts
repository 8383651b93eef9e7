// Where the service pays out, and what it needs to know for each destination. The wallet gets the fields as defined
// here, but without `on`, which lists the forms that have the field.

export type Corridor = {
  /**
   * Together with the next two members this identifies the corridor: `nameOf` joins the three, so
   * no two corridors may share all of them.
   */
  payout_currency: string;
  transfer_type_id: string;
  payout_method_id: string;
  payout_method: string;
  /**
   * Both limits are decimal strings and either may be missing: the Philippine wallet has no upper
   * one, and the Vietnamese corridor has neither. "0" is a limit that is present, so test for
   * undefined and not for a number that is falsy.
   */
  min_quota?: string;
  max_quota?: string;
  /** Units of the payout currency per dollar. */
  rate: number;
};

/** Such as "PHP/1/bank". */
export const nameOf = ({
  payout_currency,
  transfer_type_id,
  payout_method_id,
}: Pick<Corridor, "payout_currency" | "transfer_type_id" | "payout_method_id">) =>
  [payout_currency, transfer_type_id, payout_method_id].join("/");

/**
 * The names that `nameOf` gives these are PHP/1/bank, PHP/1/wallet, VND/2/bank, USD/3/bank and
 * INR/1/bank. The `on` lists of the fields below refer to them, so changing an id here detaches
 * the fields that name it. At a rate of 58.25, ten dollars come to 582.50 pesos.
 */
export const DEFAULT_CORRIDORS: Corridor[] = [
  {
    payout_currency: "PHP",
    transfer_type_id: "1",
    payout_method_id: "bank",
    payout_method: "Bank account",
    min_quota: "500",
    max_quota: "25000",
    rate: 58.25,
  },
  {
    payout_currency: "PHP",
    transfer_type_id: "1",
    payout_method_id: "wallet",
    payout_method: "Mobile wallet",
    min_quota: "100",
    rate: 58.1,
  },
  {
    payout_currency: "VND",
    transfer_type_id: "2",
    payout_method_id: "bank",
    payout_method: "Bank account",
    rate: 26_100,
  },
  {
    payout_currency: "USD",
    transfer_type_id: "3",
    payout_method_id: "bank",
    payout_method: "Bank account",
    min_quota: "0",
    max_quota: "5000",
    rate: 1,
  },
  {
    payout_currency: "INR",
    transfer_type_id: "1",
    payout_method_id: "bank",
    payout_method: "Bank account",
    min_quota: "1000",
    max_quota: "90000",
    rate: 88.4,
  },
];

type Option = { valueId: string; value: string };

export type Field = {
  /**
   * Not unique in the list below: "accountNumber" and "transferType" each have two definitions.
   * Their `on` lists don't overlap, so a single form gets just one of them.
   */
  field_name: string;
  field_title?: string;
  /**
   * Several fields have no Chinese title, so whoever shows them needs another text to fall back
   * on.
   */
  field_title_zh?: string;
  field_label?: string;
  field_description?: string;
  field_description_zh?: string;
  /**
   * The nationality field has "Select" where others have "select", so a comparison has to ignore
   * case.
   */
  field_type: string;
  /**
   * `receiverField` sets this with spaces around it and a capital letter; a comparison with
   * "receiver" has to trim and lower-case it first.
   */
  field_user_type: string;
  required: boolean;
  /**
   * The one value that the field can have. For dollars "transferType" is fixed to "3", which has
   * to agree with the `transfer_type_id` of the dollar corridor.
   */
  fixed_value?: string;
  min_len?: number | null;
  max_len?: number | null;
  /**
   * Source text of a pattern, not always one that JavaScript accepts as it is; see `NAME`.
   */
  regex?: string;
  /**
   * Counts from 1 again for the sender, receiver and transfer fields. It is null for the
   * occupation and the sender type, so a sort has to place those itself.
   */
  sorting?: number | null;
  message_en?: string;
  message_zh?: string;
  /**
   * May be missing even for a select: the occupation has no options at all, and those of the
   * bank's city depend on another field.
   */
  select_values?: Option[];
  /**
   * The `field_name` of the field whose value decides the options here. "receiverCity" names
   * "receiverState", and the chosen state's `valueId` is the key into `BANK_CITIES`.
   */
  depends_on?: string;
  /**
   * The forms that have this field: "sender" or "payee" for saved details, otherwise the name of a corridor or the
   * start of one.
   */
  on: string[];
};

/**
 * Derives the id from the label: "Ho Chi Minh" becomes "HO_CHI_MINH", which is also a key of
 * `BANK_CITIES`. Renaming a state therefore means renaming its key there. Other characters stay,
 * as in "SEAMAN'S_BOOK".
 */
const options = (...values: string[]): Option[] =>
  values.map((value) => ({ valueId: value.toUpperCase().replaceAll(" ", "_"), value }));

/**
 * A bare currency is the start of a corridor name, so a field with this list belongs to each
 * corridor above. A corridor in a new currency gets none of the common fields until its currency
 * is added here, which also adds it to the options of "payoutCurrency".
 */
const ALL_CURRENCIES = ["PHP", "VND", "USD", "INR"];

/**
 * These fields belong both to the saved sender details and to the corridor forms.
 */
const senderField = (members: Omit<Field, "field_user_type" | "on">): Field => ({
  ...members,
  field_user_type: "sender",
  on: ["sender", ...ALL_CURRENCIES],
});
/**
 * The caller lists the forms, since a payee's saved details and a corridor can have different
 * rules for the same field.
 */
const receiverField = (on: string[], members: Omit<Field, "field_user_type" | "on">): Field => ({
  ...members,
  field_user_type: " Receiver ",
  on,
});
/**
 * The lists passed below hold currencies alone, so these fields are part of a remittance and not
 * of saved details.
 */
const transferField = (on: string[], members: Omit<Field, "field_user_type" | "on">): Field => ({
  ...members,
  field_user_type: "transfer",
  on,
});

/**
 * Spread into the four name fields. The pattern wants a letter first and then letters, spaces,
 * dots, apostrophes or hyphens: "Anne-Marie" fits, "José" doesn't. JavaScript's `RegExp` throws on
 * the leading "(?i)", so it has to be cut off and turned into the flag "i" before use.
 */
const NAME = {
  field_type: "input",
  required: true,
  min_len: 2,
  max_len: 40,
  regex: "(?i)^[a-z][a-z .'-]*$",
  message_en: "Write the name in Latin letters, as in the document",
  message_zh: "请用拉丁字母填写姓名",
};

/** The cities that a bank can be in, by state. */
export const BANK_CITIES: Record<string, Option[]> = {
  HANOI: options("Ba Dinh", "Hoan Kiem", "Tay Ho"),
  HO_CHI_MINH: options("District 1", "District 3", "Thu Duc"),
  DA_NANG: options("Hai Chau", "Son Tra"),
};

/**
 * Sender fields come first, then receiver fields, then transfer fields. In a payee's saved details
 * the account number and the mobile number are both optional, so one form serves bank and wallet
 * payees. The bank corridors are stricter: an account number of 8 digits can be saved, since 6 to
 * 20 are allowed, but doesn't fit PHP/1/bank, which requires 10 to 16. That field names the full
 * Philippine bank corridor because "PHP" alone would also bring it into the wallet form.
 */
export const DEFAULT_FIELDS: Field[] = [
  senderField({
    field_name: "firstName",
    field_title: "First name",
    field_title_zh: "名",
    sorting: 1,
    ...NAME,
  }),
  senderField({
    field_name: "lastName",
    field_title: "Last name",
    field_title_zh: "姓",
    sorting: 2,
    ...NAME,
  }),
  senderField({
    field_name: "dateOfBirth",
    field_title: "Date of birth",
    field_title_zh: "出生日期",
    field_type: "date",
    required: true,
    sorting: 3,
  }),
  senderField({
    field_name: "nationality",
    field_title: "Nationality",
    field_title_zh: "国籍",
    field_type: "Select",
    required: true,
    sorting: 4,
    select_values: options("Germany", "France", "Italy", "Spain", "Poland", "Austria", "Sweden"),
  }),
  senderField({
    field_name: "idType",
    field_title: "Document",
    field_title_zh: "证件类型",
    field_type: "select",
    required: true,
    sorting: 5,
    select_values: options(
      "Passport",
      "Identity card",
      "Residence permit",
      "Driving licence",
      "Seaman's book",
      "Travel document",
    ),
  }),
  senderField({
    field_name: "idNumber",
    field_title: "Document number",
    field_description: "6 to 12 letters and digits",
    field_description_zh: "6 至 12 个字母和数字",
    field_type: "input",
    required: true,
    sorting: 6,
    regex: "^[A-Z0-9]{6,12}$",
  }),
  senderField({
    field_name: "idIssueDate",
    field_title: "Issued on",
    field_type: "date",
    required: false,
    sorting: 7,
  }),
  senderField({
    field_name: "idExpiryDate",
    field_title: "Expires on",
    field_type: "date",
    required: true,
    sorting: 8,
  }),
  senderField({
    field_name: "occupation",
    field_title: "Occupation",
    field_type: "select",
    required: false,
    sorting: null,
    max_len: 30,
  }),
  senderField({
    field_name: "senderType",
    field_title: "Sending as",
    field_type: "input",
    required: true,
    fixed_value: "INDIVIDUAL",
    sorting: null,
  }),

  receiverField(["payee", ...ALL_CURRENCIES], {
    field_name: "receiverFirstName",
    field_title: "Recipient's first name",
    field_title_zh: "收款人名",
    sorting: 1,
    ...NAME,
  }),
  receiverField(["payee", ...ALL_CURRENCIES], {
    field_name: "receiverLastName",
    field_title: "Recipient's last name",
    field_title_zh: "收款人姓",
    sorting: 2,
    ...NAME,
  }),
  receiverField(["payee"], {
    field_name: "accountNumber",
    field_title: "Account number",
    field_title_zh: "账号",
    field_description: "6 to 20 digits",
    field_type: "input",
    required: false,
    regex: "^\\d{6,20}$",
    sorting: 3,
  }),
  receiverField(["PHP/1/bank", "VND", "USD", "INR"], {
    field_name: "accountNumber",
    field_title: "Account number",
    field_title_zh: "账号",
    field_description: "10 to 16 digits",
    field_type: "input",
    required: true,
    regex: "^\\d{10,16}$",
    sorting: 3,
  }),
  receiverField(["payee", "PHP/1/wallet"], {
    field_name: "mobile",
    field_title: "Mobile number",
    field_description: "With +63 in front",
    field_type: "input",
    required: false,
    min_len: 12,
    regex: "^\\+63\\d{10}$",
    sorting: 4,
  }),
  receiverField(["VND"], {
    field_name: "receiverState",
    field_title: "State",
    field_type: "select",
    required: true,
    sorting: 5,
    select_values: options("Hanoi", "Ho Chi Minh", "Da Nang"),
  }),
  receiverField(["VND"], {
    field_name: "receiverCity",
    field_title: "City of the bank",
    field_type: "select",
    required: true,
    sorting: 6,
    depends_on: "receiverState",
  }),

  transferField(ALL_CURRENCIES, {
    field_name: "payoutCurrency",
    field_title: "Currency",
    field_type: "select",
    required: true,
    sorting: 1,
    select_values: ALL_CURRENCIES.map((value) => ({ valueId: value, value })),
  }),
  transferField(["PHP", "VND", "INR"], {
    field_name: "transferType",
    field_title: "Kind of transfer",
    field_type: "input",
    required: true,
    sorting: 2,
  }),
  transferField(["USD"], {
    field_name: "transferType",
    field_title: "Kind of transfer",
    field_type: "input",
    required: true,
    fixed_value: "3",
    sorting: 2,
  }),
  transferField(ALL_CURRENCIES, {
    field_name: "payoutMethod",
    field_title: "Paid to",
    field_type: "select",
    required: true,
    sorting: 3,
    select_values: [
      { valueId: "bank", value: "Bank account" },
      { valueId: "wallet", value: "Mobile wallet" },
    ],
  }),
  transferField(ALL_CURRENCIES, {
    field_name: "transferAmount",
    field_title: "Amount",
    field_type: "input",
    required: true,
    sorting: 4,
  }),
  transferField(ALL_CURRENCIES, {
    field_name: "merchantOrderNo",
    field_title: "Order number",
    field_type: "input",
    required: true,
    sorting: 5,
  }),
  transferField(ALL_CURRENCIES, {
    field_name: "purpose",
    field_title: "Purpose",
    field_title_zh: "用途",
    field_type: "select",
    required: true,
    sorting: 6,
    select_values: options("Family support", "Education", "Medical care", "Gift"),
  }),
  transferField(["USD"], {
    field_name: "letter",
    field_title: "Letter to the bank",
    field_type: "file",
    required: false,
    sorting: 7,
  }),
  transferField(["INR"], {
    field_name: "invoice",
    field_title: "Invoice",
    field_type: "file",
    required: true,
    sorting: 7,
  }),
];
