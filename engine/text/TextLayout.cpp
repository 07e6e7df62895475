#include "engine/text/TextLayout.h"

#include "base/Text.h"
#include "engine/text/Font.h"

#include <algorithm>
#include <charconv>
#include <fribidi.h>
#include <limits>

namespace Engine {

using Base::Color;
using Base::Rect;
using Base::Vector2;

namespace {

/// Look of letters by the tags around them.
struct Look {
    Color color;
    bool bold;
    std::size_t material = 0; // an index into materials
    friend bool operator==(const Look&, const Look&) = default;
};

struct TaggedText {
    std::string plain;
    std::u32string letters;
    std::vector<std::uint16_t> lookOf; // an index into looks, for each letter
    std::vector<Look> looks;
    std::vector<std::string> materials{""};
};

constexpr std::pair<std::string_view, std::uint32_t> ColorNames[] = {
    {"black", 0x000000FF}, {"blue", 0x0000FFFF},   {"green", 0x008000FF}, {"orange", 0xFFA500FF},
    {"red", 0xFF0000FF},   {"purple", 0x800080FF}, {"white", 0xFFFFFFFF}, {"yellow", 0xFFFF00FF}};

Color FromNumber(std::uint32_t rgba) {
    const auto channel = [&](int shift) { return static_cast<float>(rgba >> shift & 0xFF) / 255; };
    return {channel(24), channel(16), channel(8), channel(0)};
}

bool ReadColor(std::string_view text, Color& color) {
    for (auto& [name, value] : ColorNames)
        if (text == name) return color = FromNumber(value), true;
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return false;
    std::uint32_t number = 0;
    const auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), number, 16);
    if (error != std::errc() || end != text.data() + text.size()) return false;
    color = FromNumber(text.size() == 7 ? number << 8 | 0xFF : number);
    return true;
}

/// Separates a text from its tags. What looks like a tag and is none stays in the text.
class TagReader {
public:
    TagReader(std::string_view text, const TextStyle& style, Color color) {
        result.looks.push_back({color, style.bold});
        while (!text.empty()) {
            if (style.tags && text.front() == '<')
                if (const auto end = text.find('>'); end != text.npos && TakeTag(text.substr(1, end - 1))) {
                    text.remove_prefix(end + 1);
                    continue;
                }
            const std::string_view before = text;
            result.letters += Base::TakeCodePoint(text);
            result.plain += before.substr(0, before.size() - text.size());
            result.lookOf.push_back(static_cast<std::uint16_t>(current.back().look));
        }
    }

    TaggedText result;

private:
    struct Open {
        std::string_view tag;
        std::size_t look;
    };

    bool TakeTag(std::string_view tag) {
        if (tag.starts_with('/')) {
            if (current.size() == 1 || current.back().tag != tag.substr(1)) return false;
            current.pop_back();
            return true;
        }
        const auto equals = tag.find('=');
        const std::string_view name = tag.substr(0, equals);
        std::string_view value = equals == tag.npos ? std::string_view() : tag.substr(equals + 1);
        if (value.size() >= 2 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
        Look look = result.looks[current.back().look];
        if (name == "b" && value.empty()) {
            look.bold = true;
        } else if (name == "material" && !value.empty()) {
            const auto known = std::find(result.materials.begin(), result.materials.end(), value);
            look.material = static_cast<std::size_t>(known - result.materials.begin());
            if (known == result.materials.end()) result.materials.emplace_back(value);
        } else if (name != "color" || !ReadColor(value, look.color)) {
            return false;
        }
        const auto place = std::find(result.looks.begin(), result.looks.end(), look);
        current.push_back({name, static_cast<std::size_t>(place - result.looks.begin())});
        if (place == result.looks.end()) result.looks.push_back(look);
        return true;
    }

    std::vector<Open> current{{"", 0}};
};

bool IsBlank(char32_t letter) { return letter == ' ' || letter == '\t' || letter == 0x200B; }

/// Letters such as those of Chinese: a line may end before each of them.
bool IsIdeograph(char32_t letter) {
    return (letter >= 0x3040 && letter < 0xA4D0) || (letter >= 0xAC00 && letter < 0xD7A4);
}

/// Everything about the text that does not depend on its size: glyphs and widths for a font size of 1.
class ShapedText {
public:
    struct GlyphOnLine {
        std::uint32_t letter;
        std::uint32_t glyph;
        float advance;
        Vector2 offset;
        Font* font;
    };

    ShapedText(const TaggedText& text, const TextStyle& style) : text(text), style(style) {
        const std::size_t count = text.letters.size();
        widths.resize(count);
        levels.resize(count);
        for (std::size_t first = 0; first <= count;) {
            const std::size_t end = std::min(text.letters.find(U'\n', first), count);
            ShapeParagraph(first, end);
            paragraphs.push_back({first, end});
            first = end + 1;
        }
    }

    struct Stretch {
        std::size_t first, end;
    };

    /// Breaks the paragraphs into lines no wider than `widest`, for a font size of 1. If `isEven`, the lines are about
    /// equally long; otherwise the last one may be a single word.
    std::vector<Stretch> BreakLines(float widest, bool isEven = false) const {
        std::vector<Stretch> lines;
        for (const Stretch& paragraph : paragraphs) {
            auto own = BreakParagraph(paragraph, widest);
            float tooNarrow = 0, enough = widest;
            while (isEven && own.size() > 1 && enough - tooNarrow > 0.1f) {
                const float middle = (tooNarrow + enough) / 2;
                auto tried = BreakParagraph(paragraph, middle);
                const bool isSame = tried.size() == own.size() && CutsNoWord(tried);
                if (isSame) own = std::move(tried);
                (isSame ? enough : tooNarrow) = middle;
            }
            lines.insert(lines.end(), own.begin(), own.end());
        }
        return lines;
    }

    /// Blanks at the end of the line do not count.
    float WidthOf(Stretch line) const {
        while (line.end > line.first && IsBlank(text.letters[line.end - 1])) --line.end;
        float width = 0;
        for (std::size_t i = line.first; i < line.end; ++i) width += widths[i];
        return width;
    }

    /// Returns the glyphs of a line from left to right.
    std::vector<GlyphOnLine> GlyphsOf(Stretch line) const {
        std::vector<GlyphOnLine> found;
        const auto take = [&](const Run& run) {
            for (const GlyphOnLine& glyph : run.glyphs)
                if (glyph.letter >= line.first && glyph.letter < line.end) found.push_back(glyph);
        };
        std::vector<const Run*> onLine;
        for (const Run& run : runs)
            if (run.first < line.end && run.end > line.first) onLine.push_back(&run);
        // Reverses all sequences of runs at or above each level, from the highest level down.
        int highest = 0;
        for (const Run* run : onLine) highest = std::max(highest, run->level);
        for (int level = highest; level > 0; --level)
            for (auto begin = onLine.begin(); begin != onLine.end();) {
                begin = std::find_if(begin, onLine.end(), [&](const Run* run) { return run->level >= level; });
                const auto end = std::find_if(begin, onLine.end(), [&](const Run* run) { return run->level < level; });
                std::reverse(begin, end);
                begin = end;
            }
        for (const Run* run : onLine) take(*run);
        return found;
    }

private:
    bool MayBreakBefore(std::size_t letter) const {
        const char32_t last = text.letters[letter - 1];
        return IsBlank(last) || last == U'-' || IsIdeograph(text.letters[letter]);
    }

    bool CutsNoWord(const std::vector<Stretch>& lines) const {
        return std::all_of(lines.begin() + 1, lines.end(),
                           [this](const Stretch& line) { return MayBreakBefore(line.first); });
    }

    std::vector<Stretch> BreakParagraph(const Stretch& paragraph, float widest) const {
        std::vector<Stretch> lines;
        std::size_t first = paragraph.first, lastBreak = first;
        float width = 0, widthAtBreak = 0;
        for (std::size_t i = first; i < paragraph.end; ++i) {
            if (i > first && MayBreakBefore(i)) {
                lastBreak = i;
                widthAtBreak = width;
            }
            width += widths[i];
            if (width <= widest || IsBlank(text.letters[i]) || i == first) continue;
            if (lastBreak == first) { // a word that is too long for a line is cut
                lastBreak = i;
                widthAtBreak = width - widths[i];
            }
            lines.push_back({first, lastBreak});
            first = lastBreak;
            width -= widthAtBreak;
        }
        lines.push_back({first, paragraph.end});
        return lines;
    }

    struct Run {
        std::size_t first, end;
        int level;
        std::vector<GlyphOnLine> glyphs;
    };

    void FindLevels(std::size_t first, std::size_t end) {
        // All letters before Hebrew are written from left to right.
        const auto isSimple = [](char32_t letter) { return letter < 0x590; };
        if (std::all_of(text.letters.begin() + static_cast<std::ptrdiff_t>(first),
                        text.letters.begin() + static_cast<std::ptrdiff_t>(end), isSimple))
            return;
        const auto count = static_cast<FriBidiStrIndex>(end - first);
        const auto* letters = reinterpret_cast<const FriBidiChar*>(text.letters.data() + first);
        std::vector<FriBidiCharType> types(end - first);
        std::vector<FriBidiBracketType> brackets(end - first);
        std::vector<FriBidiLevel> found(end - first);
        fribidi_get_bidi_types(letters, count, types.data());
        fribidi_get_bracket_types(letters, count, types.data(), brackets.data());
        FriBidiParType direction = FRIBIDI_PAR_ON;
        if (!fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), count, &direction, found.data()))
            return;
        std::copy(found.begin(), found.end(), levels.begin() + static_cast<std::ptrdiff_t>(first));
    }

    void ShapeParagraph(std::size_t first, std::size_t end) {
        FindLevels(first, end);
        while (first < end) {
            Font* font = &style.font->FontFor(text.letters[first]);
            const auto belongs = [&](std::size_t i) {
                return levels[i] == levels[first] && text.lookOf[i] == text.lookOf[first] &&
                       (IsBlank(text.letters[i]) || &style.font->FontFor(text.letters[i]) == font);
            };
            std::size_t stop = first + 1;
            while (stop < end && belongs(stop)) ++stop;
            Run run{first, stop, levels[first], {}};
            for (const auto& glyph : font->Shape(text.letters, first, stop - first, levels[first] % 2 != 0)) {
                const float advance = glyph.advance + style.letterSpacing;
                run.glyphs.push_back({glyph.cluster, glyph.glyph, advance, glyph.offset, font});
                widths[glyph.cluster] += advance;
            }
            runs.push_back(std::move(run));
            first = stop;
        }
    }

    const TaggedText& text;
    const TextStyle& style;
    std::vector<float> widths; // advance of each letter
    std::vector<int> levels;   // odd ones are written from right to left
    std::vector<Run> runs;
    std::vector<Stretch> paragraphs;
};

constexpr float NoLimit = std::numeric_limits<float>::infinity();

struct Sized {
    float fontSize = 0;
    std::vector<ShapedText::Stretch> lines;
    Vector2 size;
};

Sized SizeAt(float fontSize, const ShapedText& shaped, const TextStyle& style, float widest, bool isEven = false) {
    Sized sized{fontSize, shaped.BreakLines(style.wrap ? widest / fontSize : NoLimit, isEven), {}};
    for (const auto& line : sized.lines) sized.size.x = std::max(sized.size.x, shaped.WidthOf(line) * fontSize);
    const float lineHeight = style.font->LineHeight() * style.lineSpacing;
    const float firstLine = style.font->Ascent() - style.font->Descent();
    sized.size.y = (firstLine + lineHeight * static_cast<float>(sized.lines.size() - 1)) * fontSize;
    return sized;
}

Sized Fit(const ShapedText& shaped, const TextStyle& style, Vector2 limits) {
    const float widest = limits.x > 0 ? limits.x : NoLimit, highest = limits.y > 0 ? limits.y : NoLimit;
    const auto fits = [&](float fontSize) {
        const Vector2 size = SizeAt(fontSize, shaped, style, widest).size;
        return size.x <= widest + 0.01f && size.y <= highest + 0.01f;
    };
    float fontSize = style.size;
    if (style.smallestSize > 0 && !fits(fontSize)) {
        fontSize = std::min(style.smallestSize, style.size);
        for (float large = style.size; large - fontSize > 0.25f;) {
            const float middle = (fontSize + large) / 2;
            (fits(middle) ? fontSize : large) = middle;
        }
    }
    return SizeAt(fontSize, shaped, style, widest, style.align == TextAlign::Center);
}

} // namespace

TextLayout TextLayout::Make(std::string_view source, const TextStyle& style, Rect area, Color color) {
    TextLayout layout;
    if (!style.font) return layout;
    const TaggedText text = std::move(TagReader(source, style, color).result);
    const ShapedText shaped(text, style);
    const Sized sized = Fit(shaped, style, area.Size());
    const float fontSize = layout.fontSize = sized.fontSize;
    layout.size = sized.size;
    layout.materials = text.materials;

    const float fromTop = style.place == TextPlace::Top      ? 0
                          : style.place == TextPlace::Middle ? (area.height - sized.size.y) / 2
                                                             : area.height - sized.size.y;
    float baseline = area.y + area.height - fromTop - style.font->Ascent() * fontSize;
    for (const auto& stretch : sized.lines) {
        TextLine line{static_cast<int>(layout.letters.size()), 0, shaped.WidthOf(stretch) * fontSize, baseline};
        const float room = area.width - line.width;
        float pen = area.x + (style.align == TextAlign::Left ? 0 : style.align == TextAlign::Center ? room / 2 : room);
        for (const auto& place : shaped.GlyphsOf(stretch)) {
            const Look& look = text.looks[text.lookOf[place.letter]];
            const Glyph& glyph = place.font->GetGlyph(place.glyph, look.bold);
            TextLetter letter{text.letters[place.letter], static_cast<int>(layout.lines.size())};
            letter.isVisible = glyph.box.width > 0;
            letter.baseline = baseline;
            letter.font = place.font;
            letter.material = look.material;
            letter.bounds = {pen + (place.offset.x + glyph.box.x) * fontSize,
                             baseline + (place.offset.y + glyph.box.y) * fontSize, glyph.box.width * fontSize,
                             glyph.box.height * fontSize};
            const Vector2 low = letter.bounds.Min(), high = letter.bounds.Max();
            const Vector2 first = glyph.place.Min(), last = glyph.place.Max(); // y points down in the picture
            const Vector2 corners[] = {low, {low.x, high.y}, high, {high.x, low.y}};
            const Vector2 places[] = {{first.x, last.y}, first, {last.x, first.y}, last};
            std::copy_n(corners, 4, letter.corners);
            std::copy_n(places, 4, letter.picturePlaces);
            std::fill_n(letter.colors, 4, look.color);
            pen += place.advance * fontSize;
            layout.letters.push_back(letter);
        }
        line.letterCount = static_cast<int>(layout.letters.size()) - line.firstLetter;
        layout.lines.push_back(line);
        baseline -= style.font->LineHeight() * style.lineSpacing * fontSize;
    }
    return layout;
}

Vector2 TextLayout::Measure(std::string_view source, const TextStyle& style, float widest) {
    if (!style.font) return {};
    const TaggedText text = std::move(TagReader(source, style, {}).result);
    return SizeAt(style.size, ShapedText(text, style), style, widest > 0 ? widest : NoLimit).size;
}

std::string WithoutTags(std::string_view text) { return TagReader(text, {}, {}).result.plain; }

} // namespace Engine
