// MD5 (RFC 1321) of a text's UTF-8, in hexadecimal: calls are signed with it, and browsers do not offer it.
"use strict";

function md5(text) {
  const SHIFTS = [[7, 12, 17, 22], [5, 9, 14, 20], [4, 11, 16, 23], [6, 10, 15, 21]];
  const bytes = new TextEncoder().encode(text);
  const padded = new Uint8Array(Math.ceil((bytes.length + 9) / 64) * 64);
  padded.set(bytes);
  padded[bytes.length] = 0x80;
  const words = new DataView(padded.buffer);
  words.setUint32(padded.length - 8, bytes.length * 8, true);

  let state = [0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476];
  for (let block = 0; block < padded.length; block += 64) {
    let [a, b, c, d] = state;
    for (let step = 0; step < 64; ++step) {
      const round = step >> 4;
      const mixed = [(b & c) | (~b & d), (d & b) | (~d & c), b ^ c ^ d, c ^ (b | ~d)][round];
      const word = [step, 5 * step + 1, 3 * step + 5, 7 * step][round] % 16;
      const sum = a + mixed + Math.floor(Math.abs(Math.sin(step + 1)) * 2 ** 32) + words.getUint32(block + 4 * word, true);
      const shift = SHIFTS[round][step % 4];
      [a, b, c, d] = [d, (b + ((sum << shift) | (sum >>> (32 - shift)))) | 0, b, c];
    }
    state = [a, b, c, d].map((value, i) => (state[i] + value) | 0);
  }
  const digest = state.flatMap(value => [0, 8, 16, 24].map(shift => (value >>> shift) & 255));
  return digest.map(byte => byte.toString(16).padStart(2, "0")).join("");
}
