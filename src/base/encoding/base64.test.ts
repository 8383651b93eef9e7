import { base64ToBytes } from "./base64";

test.each(["+/8", "+/8=\n", " +/\r\n8 =\n"])(
  "whitespace and missing padding are ignored: %j",
  (text) => {
    expect([...base64ToBytes(text)]).toEqual([0xfb, 0xff]);
  },
);
