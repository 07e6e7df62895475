#pragma once

#include "base/BackgroundResult.h"
#include "base/Math.h"

#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Engine {

/// Picture with the letters of a font. It holds distances to their outlines: 0.5 is the outline itself, more is inside.
/// So letters are sharp at any size, and can have outlines, shadows and glows.
struct GlyphPicture {
    int width = 0, height = 0;
    std::vector<std::uint8_t> distances; // row 0 is at the top
    int version = 0;                     // grows with each change
};

/// Letter in the picture of its font. Sizes are multiples of the font size, counted from the pen on the baseline.
struct Glyph {
    Base::Rect box;
    Base::Rect place; // pixels in the picture; y points down
};

/// Font file. Letters are drawn into its picture when they are first used.
class Font {
public:
    /// Returns null, and logs the file and the reason, if the font cannot be used.
    static std::shared_ptr<Font> Load(const std::string& path);
    ~Font();

    const std::string& Name() const { return name; }

    /// Multiples of the font size; the descent is negative.
    float Ascent() const { return ascent; }
    float Descent() const { return descent; }
    float LineHeight() const { return lineHeight; }

    /// Sets the font for letters that this one lacks.
    void SetFallback(std::shared_ptr<Font> font) { fallback = std::move(font); }
    /// Returns the font that has the letter: this one or a fallback. If none has it, logs that once and returns this
    /// one.
    Font& FontFor(char32_t letter);

    struct Shaped {
        std::uint32_t glyph;
        std::uint32_t cluster; // index of the letter in the text
        float advance;
        Base::Vector2 offset;
    };
    /// Returns the glyphs for a part of the text that has one direction, from left to right.
    std::vector<Shaped> Shape(std::u32string_view text, std::size_t first, std::size_t count, bool rightToLeft);

    const Glyph& GetGlyph(std::uint32_t index, bool bold);
    /// Draws letters that will soon be needed, on another thread. Drawing a whole screen of new ones would take a
    /// frame.
    void Prepare(std::u32string letters);
    const GlyphPicture& Picture() const { return picture; }

private:
    struct Face;
    /// Letter that has no place in the picture yet.
    struct GlyphDrawing {
        int left = 0, top = 0, width = 0, height = 0; // pixels; all 0 for a space
        std::vector<std::uint8_t> distances;
    };
    using GlyphDrawings = std::unordered_map<std::uint32_t, GlyphDrawing>;

    Font() = default;
    static std::unique_ptr<Face> Open(std::shared_ptr<const std::string> content);
    static GlyphDrawing Draw(const Face& face, std::uint32_t index, bool bold);
    GlyphDrawing TakeDrawing(std::uint32_t index, bool bold);
    Base::Rect MakeRoom(int width, int height);

    std::string name;
    std::unique_ptr<Face> face;
    float ascent = 0, descent = 0, lineHeight = 0;
    std::shared_ptr<Font> fallback;
    std::set<char32_t> unknown; // letters that no font has
    GlyphPicture picture;
    std::unordered_map<std::uint64_t, Glyph> glyphs;
    /// Result of Prepare(). Letters move from it into the picture.
    Base::BackgroundResult<std::shared_ptr<GlyphDrawings>> pending;
    int penX = 0, penY = 0, rowHeight = 0; // place of the next letter
};

} // namespace Engine
