/*
 * Turns a text with tags into pieces of one font and color, each with its place in pixels. The
 * TextLayout constructor has TaggedText resolve the tags into letters and Lines break these at one
 * font size and width. It repeats the breaking with smaller sizes until the text fits, or with
 * narrower widths to balance centred lines, and then Place and AddPiece turn the chosen lines into
 * pieces. Lines only views the letters, so these must outlive it. The source of sprites is shared
 * by all layouts and has to be set before a text that names sprites is laid out.
 */
#include "engine/graphics/text_layout.h"

#include <utf8.h>

#include <algorithm>
#include <charconv>
#include <set>

#include "engine/base/encoding.h"
#include "engine/base/log.h"

namespace engine {

struct TextLetter {
  char32_t character = 0;  // 0: a sprite, or the gap for a missing one
  Ref<Sprite> sprite;
  Color color;
  const Font* font = nullptr;

  bool IsSpace() const { return character == ' ' || character == '\t'; }
};

namespace {

constexpr int MaxFontPixels = 1000;

using SpriteSource = std::function<Ref<Sprite>(std::string_view)>;

// Empty until SetSpriteSource is called, so it is tested before each use.
SpriteSource& Sprites() {
  static SpriteSource source;
  return source;
}

using Letter = TextLetter;
using Letters = std::span<const Letter>;

// A text with its tags resolved.
class TaggedText {
 public:
  TaggedText(std::string_view text, const Font& font, const Color& color) : _font(font), _colors{color} {
    // utf8::next throws on malformed input, so the text is repaired before the loop. The views
    // below point into this copy.
    const std::string sound = RepairUtf8(text);
    std::string_view rest = sound;
    constexpr std::size_t MaxLetters = 20'000;  // these fill a screen; shared texts may have any length
    while (!rest.empty() && letters.size() < MaxLetters) {
      // A tag that is not recognized falls through, and its "<" becomes an ordinary letter.
      if (rest.front() == '<' && TakeTag(rest)) continue;
      auto at = rest.begin();
      const char32_t character = utf8::next(at, rest.end());
      rest.remove_prefix(static_cast<std::size_t>(at - rest.begin()));
      // Dropping "\r" makes "\r\n" a single line break.
      if (character != '\r') letters.push_back({character, {}, _colors.back(), &_font.For(character)});
    }
  }

  std::vector<Letter> letters;

 private:
  // Moves rest past the tag only if it was understood. For "<sprite=coin>" the end is at 12, the
  // tag is the 11 characters between the brackets, and 13 are removed.
  bool TakeTag(std::string_view& rest) {
    constexpr std::size_t MaxTag = 200;  // a text may be full of characters that begin one
    const auto end = rest.substr(0, MaxTag).find('>');
    if (end == std::string_view::npos) return false;
    const std::string_view tag = rest.substr(1, end - 1);
    if (!TakeColor(tag) && !TakeSprite(tag)) return false;
    rest.remove_prefix(end + 1);
    return true;
  }

  bool TakeColor(std::string_view tag) {
    if (tag == "/color") {
      // The first color is the style's own and must stay, since letters read back() and tags read
      // front(). A surplus closing tag is swallowed without effect.
      if (_colors.size() > 1) _colors.pop_back();
      return true;
    }
    if (!tag.starts_with("color=#")) return false;
    tag.remove_prefix(7);
    std::uint32_t value = 0;
    const auto [end, error] = std::from_chars(tag.data(), tag.data() + tag.size(), value, 16);
    // from_chars stops at the first character that is not a digit, so the end is checked too.
    // Other lengths than 6 and 8 leave the tag as text.
    if (error != std::errc() || end != tag.data() + tag.size() || (tag.size() != 6 && tag.size() != 8)) return false;
    const std::uint32_t rgb = tag.size() == 8 ? value >> 8 : value;
    // "ffd27a80" gives the color ffd27a and an alpha of 128 / 255. With six digits the alpha is
    // the style's, so colored words fade along with the rest.
    const float alpha = tag.size() == 8 ? static_cast<float>(value & 255) / 255 : _colors.front().a;
    _colors.push_back(Color::FromHex(rgb).WithAlpha(alpha));
    return true;
  }

  bool TakeSprite(std::string_view tag) {
    if (!tag.starts_with("sprite=")) return false;
    tag.remove_prefix(7);
    const Ref<Sprite> sprite = Sprites() ? Sprites()(tag) : nullptr;
    if (!sprite) {
      // Shared by all texts, so each missing name is reported once, however often its text is laid
      // out.
      static std::set<std::string, std::less<>> reported;
      if (reported.emplace(tag).second) Log::Warning("text: no sprite \"{}\"", tag);
    }
    // A sprite ignores the surrounding color but takes the style's alpha. A missing one is added
    // as well, to leave its gap.
    letters.push_back({0, sprite, Color().WithAlpha(_colors.front().a), &_font});
    return true;
  }

  const Font& _font;
  std::vector<Color> _colors;  // innermost last
};

// Compatibility letters and syllables, with the upper bounds excluded.
bool IsHangul(char32_t c) { return (c >= 0x3130 && c < 0x3190) || (c >= 0xac00 && c < 0xd7b0); }
// A wide range that also takes in kana and full-width punctuation.
bool IsIdeograph(char32_t c) { return c >= 0x2e80 && c < 0xfff0 && !IsHangul(c); }

// Whether a line may break between the two. Chinese and Japanese text may break anywhere, but no line begins with a
// closing mark or ends with an opening one. Korean separates its words with spaces.
bool CanBreak(const Letter& before, const Letter& after) {
  static constexpr std::u32string_view Closing =
      U"、。，．：；！？）」』】》〉…ー々ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶ,.:;!?)";
  static constexpr std::u32string_view Opening = U"（「『【《〈(";
  if (after.IsSpace()) return false;  // spaces hang over the end of the line
  if (before.IsSpace()) return true;
  // One ideograph is enough to allow a break. Two other letters stay together, as does a sprite
  // beside a Latin letter, so "20" and its coin are not separated.
  if (!IsIdeograph(before.character) && !IsIdeograph(after.character)) return false;
  return Closing.find(after.character) == std::u32string_view::npos &&
         Opening.find(before.character) == std::u32string_view::npos;
}

Letters WithoutEndSpaces(Letters letters) {
  while (!letters.empty() && letters.back().IsSpace()) letters = letters.first(letters.size() - 1);
  return letters;
}

// The number of letters that are drawn together, which keeps their kerning.
std::size_t RunLength(Letters letters) {
  // Needs at least one letter. Callers advance by the result, so it must not be 0.
  const auto& first = letters.front();
  if (first.character == 0) return 1;
  const auto isOther = [&](const Letter& l) {
    return l.character == 0 || l.font != first.font || l.color != first.color;
  };
  return static_cast<std::size_t>(std::ranges::find_if(letters, isOther) - letters.begin());
}

// For runs of characters only, as a sprite has no character to write. A tab becomes one space.
std::string ToUtf8(Letters letters) {
  std::string text;
  for (const auto& letter : letters) utf8::append(letter.character == '\t' ? U' ' : letter.character, text);
  return text;
}

// As high as the font size, with the width following the sprite's proportions: 20 by 10 units at
// size 32 gives 64 by 32. A missing sprite leaves a square.
Vec2 SpriteSize(const Letter& letter, int fontSize) {
  const float height = static_cast<float>(fontSize);
  if (!letter.sprite) return {height, height};
  return {Round(height * letter.sprite->Size().x / letter.sprite->Size().y), height};
}

struct Line {
  Letters letters;
  float width;
};

}  // namespace

// The lines at one font size, in pixels.
struct TextLayout::Lines {
  // A maxWidth of 0 turns wrapping off, and only "\n" breaks then.
  Lines(Letters text, const Font& font, int size, float maxWidth, float lineHeight)
      : size(size), ascent(font.Ascent(size)), step(font.LineHeight(size) * lineHeight) {
    const auto isBreak = [](const Letter& l) { return l.character == '\n'; };
    for (;;) {
      const auto end = static_cast<std::size_t>(std::ranges::find_if(text, isBreak) - text.begin());
      AddParagraph(text.first(end), maxWidth);
      // The part after the last "\n" is added even if empty, so "a\n\nb\n" makes four lines. There
      // is thus at least one line, which the height below relies on.
      if (end == text.size()) break;
      text = text.subspan(end + 1);
    }
    // The last line counts with the font's full height and the others with their step, so a single
    // line is as high whatever the lineHeight.
    height = font.LineHeight(size) + step * static_cast<float>(lines.size() - 1);
  }

  // A cut word counts as not fitting, so that shrinking goes on until words are whole. A room of 0
  // is no limit.
  bool Fit(Vec2 room) const {
    return !hasCutWords && (room.x <= 0 || width <= room.x) && (room.y <= 0 || height <= room.y);
  }

  // Measures run by run, split just as Place splits them, so that the width matches the pieces
  // drawn.
  float Width(Letters letters) const {
    float width = 0;
    while (!letters.empty()) {
      const auto length = RunLength(letters);
      const auto run = letters.first(length);
      width += run.front().character ? run.front().font->Width(ToUtf8(run), size) : SpriteSize(run.front(), size).x;
      letters = letters.subspan(length);
    }
    return width;
  }

  void Add(Letters letters) {
    letters = WithoutEndSpaces(letters);
    lines.push_back({letters, Width(letters)});
    width = Max(width, lines.back().width);
  }

  // Takes as many letters as fit up to a permitted break, adds them as a line and goes on with the
  // rest. What remains, even if empty, becomes the last line.
  void AddParagraph(Letters rest, float maxWidth) {
    while (maxWidth > 0) {
      // Never measure much more than a line, or the cost per letter would grow with the text. Hardly any letter is
      // narrower than half a pixel.
      const auto most = static_cast<std::size_t>(2 * maxWidth) + 1;
      std::size_t end = 0;
      for (std::size_t i = 1; i <= rest.size() && i <= most; ++i) {
        if (i < rest.size() && !CanBreak(rest[i - 1], rest[i])) continue;
        // Spaces at the end are not measured, so "light " fits where "light" does.
        if (Width(WithoutEndSpaces(rest.first(i))) > maxWidth) break;
        end = i;
      }
      if (end == rest.size()) break;
      // Not even the first word fits, so it has to be cut.
      if (end == 0) end = FittingLetters(rest, maxWidth);
      Add(rest.first(end));
      rest = rest.subspan(end);
    }
    Add(rest);
  }

  // For a word that is too long for a line.
  std::size_t FittingLetters(Letters rest, float maxWidth) {
    hasCutWords = true;
    // At least one letter is taken even if it is wider than the line, or AddParagraph would never
    // advance.
    std::size_t count = 1;
    while (count < rest.size() && Width(rest.first(count + 1)) <= maxWidth) ++count;
    return count;
  }

  int size;
  float ascent, step;  // from one line to the next
  std::vector<Line> lines;
  float width = 0, height = 0;
  bool hasCutWords = false;
};

// Values that the material lacks keep what the style had.
void TextStyle::TakeLook(const MaterialValues& look) {
  if (look.Has("outline")) outline = look.GetFloat("outline");
  if (look.Has("outlineColor")) outlineColor = look.GetColor("outlineColor");
  if (look.Has("shadow")) shadow = {look.GetVector("shadow").x, look.GetVector("shadow").y};
  if (look.Has("shadowColor")) shadowColor = look.GetColor("shadowColor");
}

// Affects later layouts only. Existing ones have already stored their sprites.
void TextLayout::SetSpriteSource(SpriteSource source) { Sprites() = std::move(source); }

TextLayout::TextLayout(std::string_view text, const TextStyle& style, Vec2 area, float pixelsPerUnit)
    : _style(style), _area(area), _fontSize(style.size), _pixelsPerUnit(pixelsPerUnit) {
  // Text scaled to nothing, as at the start of a tween, still needs a usable size.
  if (!(pixelsPerUnit > 0)) _pixelsPerUnit = pixelsPerUnit = 1;
  const Font& font = style.font ? *style.font : Font::Default();
  const auto letters = TaggedText(text, font, style.color).letters;
  // An empty text has no lines and a size of zero, and its area stays as given.
  if (letters.empty()) return;

  // A label exactly as wide as its text must not break it when turned, which changes the width slightly.
  constexpr float Hair = 0.01f;
  // Converts units to pixels but keeps 0 at 0, where it means no limit.
  const auto roomFor = [&](float length) { return length > 0 ? length * pixelsPerUnit + Hair : 0; };
  const Vec2 room{roomFor(area.x), roomFor(area.y)};
  const auto layOutWithin = [&](float width, int size) { return Lines(letters, font, size, width, style.lineHeight); };
  const auto layOut = [&](int size) { return layOutWithin(style.wraps ? room.x : 0, size); };
  const int wanted = Clamp(RoundToInt(style.size * pixelsPerUnit), 1, MaxFontPixels);
  Lines lines = layOut(wanted);
  if (style.minSize > 0 && !lines.Fit(room)) {
    int low = Clamp(RoundToInt(style.minSize * pixelsPerUnit), 1, wanted), high = wanted;
    // Throughout, high is a size that does not fit, and low is one that fits or the minimum. From
    // 8 and 60 the first try is 34; if that is too large, the next is 21.
    while (low + 1 < high) {  // the largest that fits, or the least allowed
      const int middle = (low + high) / 2;
      (layOut(middle).Fit(room) ? low : high) = middle;
    }
    // The trials are not kept, so the chosen size is laid out again.
    lines = layOut(low);
    _fontSize = static_cast<float>(low) / pixelsPerUnit;
  }
  // Balances centred lines, so that no last word stands alone.
  const std::size_t count = lines.lines.size();
  // Each step below lays out the whole text again, so this is kept to a few lines.
  if (style.align == TextAlign::Centre && count > 1 && count < 8 && !lines.hasCutWords) {
    float tooNarrow = lines.width / 2;
    while (lines.width - tooNarrow > static_cast<float>(lines.size) / 2) {
      const float middle = (tooNarrow + lines.width) / 2;
      Lines narrower = layOutWithin(middle, lines.size);
      // Narrowing is accepted only while the number of lines stays the same. Otherwise the width
      // becomes the new lower limit, and the search ends within half a font size.
      if (narrower.lines.size() == count && !narrower.hasCutWords) {
        lines = std::move(narrower);
      } else {
        tooNarrow = middle;
      }
    }
  }
  Place(lines);
}

// Works in pixels from the upper left of the area, with y growing downwards.
void TextLayout::Place(const Lines& lines) {
  _pixelSize = lines.size;
  _lineCount = static_cast<int>(lines.lines.size());
  _size = Vec2{lines.width, lines.height} / _pixelsPerUnit;
  // Without a limit the area becomes the text's own, which leaves no free space to align in.
  if (_area.x <= 0) _area.x = _size.x;
  if (_area.y <= 0) _area.y = _size.y;

  const Vec2 room = _area * _pixelsPerUnit;
  const float along = _style.align == TextAlign::Left ? 0 : _style.align == TextAlign::Centre ? 0.5f : 1;
  const float down = _style.place == TextPlace::Top ? 0 : _style.place == TextPlace::Middle ? 0.5f : 1;
  float baseLine = (room.y - lines.height) * down + lines.ascent;
  for (const auto& line : lines.lines) {
    // Rounded so that each line begins on a whole pixel.
    float left = Round((room.x - line.width) * along);
    for (Letters rest = line.letters; !rest.empty();) {
      const auto run = rest.first(RunLength(rest));
      left += AddPiece(run, {left, baseLine});
      rest = rest.subspan(run.size());
    }
    baseLine += lines.step;
  }
}

// Returns its width.
float TextLayout::AddPiece(Letters run, Vec2 start) {
  const auto& first = run.front();
  Piece piece;
  piece.color = first.color;
  float ascent = 0;
  if (first.character) {
    piece.font = first.font;
    piece.text = ToUtf8(run);
    piece.size = {first.font->Width(piece.text, _pixelSize), first.font->LineHeight(_pixelSize)};
    ascent = first.font->Ascent(_pixelSize);
  } else {
    piece.sprite = first.sprite;
    piece.size = SpriteSize(first, _pixelSize);
    ascent = piece.size.y * 0.86f;  // as far above the letters as below the baseline
  }
  // Goes up from the baseline to the upper left corner.
  piece.corner = {start.x, Round(start.y - ascent)};
  // Read before the piece is moved from. A missing sprite adds no piece, but its width still
  // pushes the following ones along.
  const float width = piece.size.x;
  if (piece.font || piece.sprite) _pieces.push_back(std::move(piece));
  return width;
}

}  // namespace engine
