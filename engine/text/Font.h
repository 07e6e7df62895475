#pragma once

#include "base/Beside.h"
#include "base/Math.h"

#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Engine {

/// The letters of a font as one picture of distances to their outlines: 0.5 is the outline itself, more is inside. So
/// they can be drawn sharp at any size, and with outlines, shadows and glows.
struct GlyphPicture {
    int width = 0, height = 0;
    std::vector<std::uint8_t> distances; // row 0 is at the top
    int version = 0;                     // grows with each change
};

/// A letter of the font that is in the picture. Sizes are in shares of the font size, from the pen on the baseline.
struct Glyph {
    Base::Rect box;
    Base::Rect place; // in pixels of the picture; y points down, as the rows do
};

/// A font file, ready to be drawn from. Letters come into its picture as they are first used.
class Font {
public:
    /// None, with a line in the log that names the file and what is wrong with it.
    static std::shared_ptr<Font> Load(const std::string& path);
    ~Font();

    const std::string& Name() const { return name; }

    /// In shares of the font size; the descent is negative.
    float Ascent() const { return ascent; }
    float Descent() const { return descent; }
    float LineHeight() const { return lineHeight; }

    /// Letters that this font lacks are taken from this one.
    void SetFallback(std::shared_ptr<Font> font) { fallback = std::move(font); }
    /// The font that has the letter: this one, a fallback, or this one for want of any, which the log says once.
    Font& FontFor(char32_t letter);

    struct Shaped {
        std::uint32_t glyph;
        std::uint32_t cluster; // the letter it belongs to, counted from the start of the text
        float advance;
        Base::Vector2 offset;
    };
    /// Puts the letters of one direction into the glyphs that show them, from left to right.
    std::vector<Shaped> Shape(std::u32string_view text, std::size_t first, std::size_t count, bool rightToLeft);

    const Glyph& GetGlyph(std::uint32_t index, bool bold);
    /// Draws letters that will soon be needed beside everything else: a whole screen of new ones takes a frame.
    void Prepare(std::u32string letters);
    const GlyphPicture& Picture() const { return picture; }

private:
    struct Face;
    /// A letter that has no place in the picture yet.
    struct Drawing {
        int left = 0, top = 0, width = 0, height = 0; // in pixels; all 0 for a space
        std::vector<std::uint8_t> distances;
    };
    using Drawings = std::unordered_map<std::uint32_t, Drawing>;

    Font() = default;
    static std::unique_ptr<Face> Open(std::shared_ptr<const std::string> content);
    static Drawing Draw(const Face& face, std::uint32_t index, bool bold);
    Drawing TakeDrawing(std::uint32_t index, bool bold);
    Base::Rect MakeRoom(int width, int height);

    std::string name;
    std::unique_ptr<Face> face;
    float ascent = 0, descent = 0, lineHeight = 0;
    std::shared_ptr<Font> fallback;
    std::set<char32_t> unknown; // letters that neither has
    GlyphPicture picture;
    std::unordered_map<std::uint64_t, Glyph> glyphs;
    Base::Beside<std::shared_ptr<Drawings>> coming; // they go from there into the picture
    int penX = 0, penY = 0, rowHeight = 0;          // where the next letter goes
};

} // namespace Engine
