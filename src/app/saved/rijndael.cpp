/*
 * Encrypts and decrypts byte sequences in chained blocks of 32 bytes. The tables are computed at
 * compile time from the field arithmetic in Times, and the constructor expands the key into 15
 * round keys for each direction. Run does the rounds for both directions, which differ only in
 * shift direction, keys and tables. Encrypt and Decrypt add the chaining and the padding around
 * it.
 */
#include "app/saved/rijndael.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "engine/base/errors.h"

namespace app {
namespace {

// Each word holds the four rows of a column, the first one in its lowest byte.
using Box = std::array<std::uint8_t, 256>;
using Table = std::array<std::uint32_t, 256>;

// Multiplies in the field of the cipher: bytes are polynomials modulo x^8 + x^4 + x^3 + x + 1.
constexpr std::uint8_t Times(std::uint8_t a, std::uint8_t b) {
  // Adds up `a` times each power of two in `b`, doubling `a` at each step. A doubling that
  // overflows is reduced: 0x80 becomes 0x100, the cast drops the top bit, and 0x1b remains.
  std::uint8_t product = 0;
  for (; b; b >>= 1) {
    if (b & 1) product ^= a;
    a = static_cast<std::uint8_t>((a << 1) ^ (a & 0x80 ? 0x1b : 0));
  }
  return product;
}

constexpr Box Substitution = [] {
  Box box{};
  std::uint8_t value = 1, inverse = 1;
  do {  // 3 generates every value but 0, and 0xf6 is its inverse
    // Both change together, so their product stays 1. The first pass has 3 and 0xf6, which gives
    // box[3] = 0x7b.
    value = Times(value, 3);
    inverse = Times(inverse, 0xf6);
    const std::uint8_t turned =
        inverse ^ std::rotl(inverse, 1) ^ std::rotl(inverse, 2) ^ std::rotl(inverse, 3) ^ std::rotl(inverse, 4);
    box[value] = turned ^ 0x63;
  } while (value != 1);
  // Zero has no inverse and never turns up in the loop; this is what the formula gives for an
  // inverse of 0.
  box[0] = 0x63;
  return box;
}();
constexpr Box Restoration = [] {
  Box box{};
  for (int i = 0; i < 256; ++i) box[Substitution[i]] = static_cast<std::uint8_t>(i);
  return box;
}();

// What a byte contributes to its whole column: substituted, then multiplied by each of the four factors.
constexpr Table MixTable(const Box& box, const std::array<std::uint8_t, 4>& factors) {
  Table table{};
  for (int i = 0; i < 256; ++i) {
    for (int row = 0; row < 4; ++row) table[i] |= std::uint32_t{Times(box[i], factors[row])} << (8 * row);
  }
  return table;
}
// For byte 0, substituted by 0x63, the entry is 0xa56363c6: 0xc6 is twice 0x63, and 0xa5 three
// times.
constexpr Table Mix = MixTable(Substitution, {2, 1, 1, 3});
constexpr Table Unmix = MixTable(Restoration, {14, 9, 13, 11});

constexpr std::uint8_t Row(std::uint32_t column, int row) { return static_cast<std::uint8_t>(column >> (8 * row)); }
constexpr std::uint32_t Substitute(std::uint32_t column, const Box& box = Substitution) {
  std::uint32_t result = 0;
  for (int row = 0; row < 4; ++row) result |= std::uint32_t{box[Row(column, row)]} << (8 * row);
  return result;
}

// Each round takes the rows of a column from columns this far to the right, or to the left when decrypting.
constexpr int Shifts[] = {0, 1, 3, 4};

template <int Direction, std::size_t Columns, std::size_t Keys>
Rijndael256::Block Run(const Rijndael256::Block& block,
                       const std::array<std::array<std::uint32_t, Columns>, Keys>& keys, const Table& table,
                       const Box& box) {
  // A negative sum wraps around as an unsigned number, and the remainder is still right because 8
  // divides the range of size_t: column 1, row 2 to the left is 1 - 3, which gives column 6.
  const auto source = [](std::size_t column, int row) { return (column + Direction * Shifts[row]) % Columns; };
  auto state = std::bit_cast<std::array<std::uint32_t, Columns>>(block);
  for (std::size_t c = 0; c < Columns; ++c) state[c] ^= keys[0][c];
  for (std::size_t round = 1; round < Keys - 1; ++round) {
    // Every new column needs bytes of other columns as they were before this round, so it can't be
    // done in place.
    const auto before = state;
    for (std::size_t c = 0; c < Columns; ++c) {
      state[c] = keys[round][c];
      // The table is made for row 0; turning an entry by 8 bits per row gives the contribution of
      // the other rows.
      for (int row = 0; row < 4; ++row) state[c] ^= std::rotl(table[Row(before[source(c, row)], row)], 8 * row);
    }
  }
  // The last round doesn't mix the columns, so it uses the plain box instead of the table.
  const auto before = state;
  for (std::size_t c = 0; c < Columns; ++c) {
    state[c] = keys[Keys - 1][c];
    for (int row = 0; row < 4; ++row) state[c] ^= std::uint32_t{box[Row(before[source(c, row)], row)]} << (8 * row);
  }
  return std::bit_cast<Rijndael256::Block>(state);
}

void MixInto(Rijndael256::Block& block, const Rijndael256::Block& other) {
  for (std::size_t i = 0; i < block.size(); ++i) block[i] ^= other[i];
}

}  // namespace

// The casts and copies between bytes and words put the first row into the lowest byte only on such
// a machine.
static_assert(std::endian::native == std::endian::little);

Rijndael256::Rijndael256(const Block& key) {
  std::uint32_t* const words = _encryptKeys[0].data();
  std::memcpy(words, key.data(), Size);
  std::uint8_t constant = 1;
  // Every word is the one 8 places before it, combined with the previous word, which is altered
  // first at every fourth place. The first 8 words are the key itself.
  for (int i = Columns; i < Columns * (Rounds + 1); ++i) {
    std::uint32_t word = words[i - 1];
    if (i % Columns == 0) {
      word = Substitute(std::rotr(word, 8)) ^ constant;
      // Doubles in the field, not as an integer: after 0x80 for word 64 comes 0x1b for word 72.
      constant = Times(constant, 2);
    } else if (i % Columns == 4) {
      word = Substitute(word);
    }
    words[i] = words[i - Columns] ^ word;
  }
  // Decryption uses the keys in reverse order; all but the first and the last are unmixed, too.
  std::ranges::reverse_copy(_encryptKeys, _decryptKeys.begin());
  for (int round = 1; round < Rounds; ++round) {
    for (std::uint32_t& column : _decryptKeys[round]) {
      std::uint32_t unmixed = 0;
      // Unmix begins with Restoration, so substituting first cancels that and leaves only the
      // multiplication. The keys need it because Run adds them after unmixing the state.
      for (int row = 0; row < 4; ++row) unmixed ^= std::rotl(Unmix[Substitution[Row(column, row)]], 8 * row);
      column = unmixed;
    }
  }
}

Rijndael256::Block Rijndael256::EncryptBlock(const Block& block) const {
  return Run<1>(block, _encryptKeys, Mix, Substitution);
}
Rijndael256::Block Rijndael256::DecryptBlock(const Block& block) const {
  return Run<-1>(block, _decryptKeys, Unmix, Restoration);
}

std::vector<std::uint8_t> Rijndael256::Encrypt(std::span<const std::uint8_t> text, const Block& start) const {
  // 40 bytes get 24 more, and 32 get another 32. There is always at least one, since Decrypt reads
  // the number from the last byte.
  const std::size_t filling = Size - text.size() % Size;  // a whole block if the text ends with one
  std::vector<std::uint8_t> secret(text.begin(), text.end());
  secret.insert(secret.end(), filling, static_cast<std::uint8_t>(filling));
  Block last = start;
  for (std::size_t place = 0; place < secret.size(); place += Size) {
    Block block;
    std::memcpy(block.data(), &secret[place], Size);
    // Makes each block depend on all those before it, so equal blocks of text don't look equal
    // when encrypted.
    MixInto(block, last);
    last = EncryptBlock(block);
    std::memcpy(&secret[place], last.data(), Size);
  }
  return secret;
}

std::vector<std::uint8_t> Rijndael256::Decrypt(std::span<const std::uint8_t> secret, const Block& start) const {
  if (secret.empty() || secret.size() % Size != 0)
    throw engine::FormatError("encrypted text: the last block is incomplete");
  std::vector<std::uint8_t> text(secret.size());
  Block last = start;
  for (std::size_t place = 0; place < secret.size(); place += Size) {
    Block block;
    std::memcpy(block.data(), &secret[place], Size);
    Block plain = DecryptBlock(block);
    MixInto(plain, last);
    std::memcpy(&text[place], plain.data(), Size);
    // The chain continues with the encrypted block, as in Encrypt, not with the plain one.
    last = block;
  }
  const std::size_t filling = text.back();
  // The range is checked first, so that all_of can't begin before the start of the text, which has
  // at least 32 bytes.
  const bool isFilled = filling >= 1 && filling <= Size &&
                        std::all_of(text.end() - static_cast<std::ptrdiff_t>(filling), text.end(),
                                    [filling](std::uint8_t byte) { return byte == filling; });
  if (!isFilled) throw engine::FormatError("encrypted text: wrong pass phrase, or damaged");
  text.resize(text.size() - filling);
  return text;
}

}  // namespace app
