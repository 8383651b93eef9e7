// CRC-16/XMODEM: polynomial 0x1021, initial value 0, no reflection.
const TABLE = Array.from({ length: 256 }, (_, index) => {
  let entry = index << 8;
  for (let bit = 0; bit < 8; bit += 1) entry = (entry << 1) ^ (entry & 0x8000 ? 0x1021 : 0);
  return entry & 0xffff;
});

export const crc16 = (bytes: Uint8Array): number =>
  bytes.reduce((crc, byte) => ((crc << 8) ^ TABLE[(crc >> 8) ^ byte]!) & 0xffff, 0);
