#pragma once

#include "base/EnumNames.h"
#include "base/Math.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

class Font;

enum class TextAlign : unsigned char { Left, Center, Right };
ENUM_NAMES(TextAlign, Left, Center, Right);
enum class TextPlace : unsigned char { Top, Middle, Bottom };
ENUM_NAMES(TextPlace, Top, Middle, Bottom);

struct TextStyle {
    std::shared_ptr<Font> font;
    float size = 36;
    bool bold = false;
    TextAlign align = TextAlign::Center;
    TextPlace place = TextPlace::Middle;
    bool wrap = true;
    /// Whether the tags <b>, <color=#FF0000> and <material="TextOnDim"> have an effect. Must be false for texts that
    /// players write.
    bool tags = true;
    float letterSpacing = 0; // multiple of the size
    float lineSpacing = 1;   // multiple of the font's line height
    /// If above 0, a text that does not fit gets smaller, down to this size.
    float smallestSize = 0;
};

/// Letter in a layout. It can be moved, turned and coloured before Text draws it.
struct TextLetter {
    char32_t code = 0;
    int line = 0;
    bool isVisible = false;
    float baseline = 0;
    Base::Rect bounds;              // with the margin that its picture has around it
    Base::Vector2 corners[4];       // bottom left, top left, top right, bottom right
    Base::Vector2 picturePlaces[4]; // pixels in the font's picture; y points down
    Base::Color colors[4];
    const Font* font = nullptr; // has the letter in its picture
    std::size_t material = 0;   // index in TextLayout::materials
};

struct TextLine {
    int firstLetter = 0, letterCount = 0;
    float left = 0, width = 0, baseline = 0;
};

/// Text in lines inside a rectangle.
struct TextLayout {
    std::vector<TextLetter> letters;
    std::vector<TextLine> lines;
    std::vector<std::string> materials; // addresses from tags; the first one is empty and means the text's own
    Base::Vector2 size;                 // of all lines together
    float fontSize = 0;

    /// Lays out a text. Where the width or height of `area` is 0 or less, there is no limit.
    static TextLayout Make(std::string_view text, const TextStyle& style, Base::Rect area,
                           Base::Color color = Base::Color::White);
    /// Returns the size of a text that may be at most this wide; 0 = no limit.
    static Base::Vector2 Measure(std::string_view text, const TextStyle& style, float maxWidth = 0);
};

} // namespace Engine
