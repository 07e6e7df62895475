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
    /// Whether the tags <b>, <color=#FF0000> and <material="TextOnDim"> are read. Where players write, nothing is one.
    bool tags = true;
    float letterSpacing = 0; // in shares of the size
    float lineSpacing = 1;   // of the font's own line height
    /// Above 0: the largest size up to `size` at which the text fits, but not below this one.
    float smallestSize = 0;
};

/// A letter as it stands in the laid out text. It can be moved, turned and coloured; Text draws what stands here.
struct TextLetter {
    char32_t code = 0;
    int line = 0;
    bool isVisible = false;
    float baseline = 0;
    Base::Rect bounds;              // of the letter with its distance field's margin
    Base::Vector2 corners[4];       // bottom left, top left, top right, bottom right
    Base::Vector2 picturePlaces[4]; // in pixels of the font's picture, y pointing down
    Base::Color colors[4];
    const Font* font = nullptr; // in whose picture it stands
    std::size_t material = 0;   // of those in its layout
};

struct TextLine {
    int firstLetter = 0, letterCount = 0;
    float width = 0, baseline = 0;
};

/// Text put into lines inside a rectangle.
struct TextLayout {
    std::vector<TextLetter> letters;
    std::vector<TextLine> lines;
    std::vector<std::string> materials; // named by tags; the first one stands for that of the text
    Base::Vector2 size;                 // as it came out
    float fontSize = 0;

    /// A width or height of 0 or less is no limit.
    static TextLayout Make(std::string_view text, const TextStyle& style, Base::Rect area,
                           Base::Color color = Base::Color::White);
    /// The size the text takes when it may be so wide.
    static Base::Vector2 Measure(std::string_view text, const TextStyle& style, float widest = 0);
};

/// The text without its tags.
std::string WithoutTags(std::string_view text);

} // namespace Engine
