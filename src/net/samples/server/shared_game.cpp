/*
 * Runs one cave that its viewers steer together, and draws it as PNG files. OnEvent handles
 * joining, chat and moves; a move goes through Press, which changes the position, the cells or the
 * shirt. Picture then renders the cave anew by asking ColorAt for each pixel, and the result goes
 * out with the frame event.
 */
#include "net/samples/server/shared_game.h"

#include <zlib.h>

#include <algorithm>

#include "net/samples/server/chat_names.h"

namespace net {
namespace {

constexpr int CellSize = 16;

// Highest byte first, as PNG requires: 256 becomes the bytes 0, 0, 1, 0.
std::string Number(std::uint32_t value) {
  return {static_cast<char>(value >> 24), static_cast<char>(value >> 16), static_cast<char>(value >> 8),
          static_cast<char>(value)};
}

std::string Chunk(const std::string& kind, const std::string& data) {
  const std::string content = kind + data;
  // The checksum covers the kind and the data, while the length in front counts the data alone.
  const auto sum = crc32(0, reinterpret_cast<const Bytef*>(content.data()), static_cast<uInt>(content.size()));
  return Number(static_cast<std::uint32_t>(data.size())) + content + Number(static_cast<std::uint32_t>(sum));
}

}  // namespace

void SharedGame::Begin() {
  constexpr std::string_view Cave =
      "################"
      "##    ####    ##"
      "#  ##      ##  #"
      "#  ####  ####  #"
      "##    *        #"
      "####  ####  ####"
      "#      ##      #"
      "##  ##    ##  ##"
      "################";
  // Nine rows of 16 characters fill the 144 cells exactly. The copy checks no size, so a longer
  // text would write past the array.
  std::ranges::copy(Cave, _cells.begin());
  // The free cell to the right of the lamp. The shirt is not reset here, so it survives a restart.
  _x = 7;
  _y = 4;
}

void SharedGame::OnEvent(Client& client, const std::string& event, const ValueList& arguments) {
  const std::string text = arguments.empty() ? "" : arguments.front().ToText();
  if (event == PlayNames::Join) {
    client.name = text.empty() ? "somebody" : text;
    Emit(client, PlayNames::Joined, {});
    EmitToOthers(nullptr, PlayNames::Join, {client.name, "this machine"});
    EmitToOthers(nullptr, PlayNames::Viewers, {NamedCount()});
    Emit(client, PlayNames::Frame, {}, Picture());
  }
  // Joining always sets a name, with "somebody" for an empty text, so this drops events from
  // clients that have none.
  if (client.name.empty()) return;
  if (event == PlayNames::Chat) EmitToOthers(&client, PlayNames::Chat, {text, client.name});
  if (event == PlayNames::Move) {
    Press(text);
    EmitToOthers(nullptr, PlayNames::Move, {text, client.name});
    EmitToOthers(nullptr, PlayNames::Frame, {}, Picture());
    if (text == "start") EmitToOthers(nullptr, PlayNames::Reload, {});  // makes all viewers reconnect
  }
}

void SharedGame::OnGone(Client&) { EmitToOthers(nullptr, PlayNames::Viewers, {NamedCount()}); }

void SharedGame::Press(const std::string& control) {
  // Each comparison counts as 1 or 0: "left" gives -1 and 0, and a control that is no direction
  // gives 0 and 0.
  const int right = (control == "right") - (control == "left"), down = (control == "down") - (control == "up");
  // Needs no range check: the cave is ringed with rock, and as the keeper never stands on rock,
  // "b" cannot clear any of it.
  if (Cell(_x + right, _y + down) != '#') {
    _x += right;
    _y += down;
  }
  if (control == "a") Cell(_x, _y) = '*';
  if (control == "b") Cell(_x, _y) = ' ';
  if (control == "select") _shirt = (_shirt + 1) % 3;
  if (control == "start") Begin();
}

std::uint32_t SharedGame::ColorAt(int x, int y) const {
  // inX and inY run from -8 to 7 around the middle of the cell: x = 120 is cell 7 with inX = 0.
  const int cellX = x / CellSize, cellY = y / CellSize, inX = x % CellSize - 8, inY = y % CellSize - 8;
  if (cellX == _x && cellY == _y) {
    constexpr std::uint32_t Shirts[] = {0xe0603f, 0x2fa5a0, 0x7b63c9};
    if (inX * inX + (inY + 3) * (inY + 3) < 14) return inY < -3 ? 0xf4a340 : 0xfff4dc;  // a helmet and a face
    if (inY > 0 && std::abs(inX) < 4) return Shirts[_shirt];
  }
  if (Cell(cellX, cellY) == '*' && inX * inX + inY * inY < 9) return 0xfff4dc;
  // Larger than any distance in the picture (at most 255² + 143² = 85474), so a cave without lamps
  // is drawn dark.
  int light = 1 << 20;  // squared distance to the nearest lamp
  for (int row = 0; row < Height; ++row) {
    for (int column = 0; column < Width; ++column) {
      if (Cell(column, row) != '*') continue;
      const int dx = x - column * CellSize - 8, dy = y - row * CellSize - 8;
      light = std::min(light, dx * dx + dy * dy);
    }
  }
  const bool isRock = Cell(cellX, cellY) == '#';
  // Bright within 24 pixels, or one and a half cells, and dim within 48. Rock casts no shadow.
  if (light < 24 * 24) return isRock ? 0x56657f : 0x8a7a5a;
  if (light < 48 * 48) return isRock ? 0x33425e : 0x4a4a55;
  return isRock ? 0x1f2a44 : 0x14182b;
}

std::string SharedGame::Picture() const {
  constexpr int PixelWidth = Width * CellSize, PixelHeight = Height * CellSize;
  std::string rows;
  for (int y = 0; y < PixelHeight; ++y) {
    rows += '\0';  // no filter
    // Drops the unused top byte: 0xe0603f becomes e0, 60, 3f. A row is thus 1 + 256 * 3 = 769
    // bytes.
    for (int x = 0; x < PixelWidth; ++x) rows += Number(ColorAt(x, y)).substr(1);
  }
  const std::string kind = {8, 2, 0, 0, 0};  // bits, RGB, and the default compression, filtering and interlacing
  return "\x89PNG\r\n\x1a\n" + Chunk("IHDR", Number(PixelWidth) + Number(PixelHeight) + kind) +
         Chunk("IDAT", Deflate(rows, true)) + Chunk("IEND", "");
}

}  // namespace net
