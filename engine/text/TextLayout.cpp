/*
 * Turns a string with tags into placed letters with corners, colours and picture positions.
 * TagReader separates the letters from their tags, ShapedText finds directions, glyphs and widths
 * for a font size of 1, and Fit() chooses the real size and the lines. Make() then walks through
 * the lines from top to bottom and sets glyph after glyph. Because shaping does not depend on the
 * size, trying another size only needs new line breaks. Between these steps a letter is known by
 * its index in TaggedText::letters.
 */
#include "engine/text/TextLayout.h"

#include "base/Text.h"
#include "engine/text/Font.h"

#include <algorithm>
#include <charconv>
#include <fribidi.h>
#include <limits>
#include <numeric>

namespace Engine {

using Base::Color;
using Base::Rect;
using Base::Vector2;

namespace {

/// How the tags around a letter change it.
struct TagStyle {
    Color color;
    bool bold;
    std::size_t material = 0; // an index into materials
    // TakeTag() uses this to find an equal style that exists already.
    friend bool operator==(const TagStyle&, const TagStyle&) = default;
};

// `letters` and `styleOf` have the same length. Style 0 is that of the text outside all tags.
struct TaggedText {
    std::u32string letters;
    std::vector<std::uint16_t> styleOf; // an index into styles, for each letter
    std::vector<TagStyle> styles;
    // Entry 0, the empty name, stands for letters without a material tag. Text::Build() loads a
    // material only for higher indexes.
    std::vector<std::string> materials{""};
};

constexpr std::pair<std::string_view, std::uint32_t> ColorNames[] = {
    {"black", 0x000000FF}, {"blue", 0x0000FFFF},   {"green", 0x008000FF}, {"orange", 0xFFA500FF},
    {"red", 0xFF0000FF},   {"purple", 0x800080FF}, {"white", 0xFFFFFFFF}, {"yellow", 0xFFFF00FF}};

// Red is in the highest byte and alpha in the lowest: 0xFFA500FF gives 1, 0.647, 0 and 1.
Color FromNumber(std::uint32_t rgba) {
    const auto channel = [&](int shift) { return static_cast<float>(rgba >> shift & 0xFF) / 255; };
    return {channel(24), channel(16), channel(8), channel(0)};
}

// Leaves `color` as it was if it returns false. Names must be in lower case.
bool ReadColor(std::string_view text, Color& color) {
    for (auto& [name, value] : ColorNames) {
        if (text != name) continue;
        color = FromNumber(value);
        return true;
    }
    // A '#' with six digits, or with eight if alpha is given.
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return false;
    std::uint32_t number = 0;
    const auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), number, 16);
    // from_chars() stops at the first character that is no hexadecimal digit, so "#12345G" is
    // refused only because `end` is checked.
    if (error != std::errc() || end != text.data() + text.size()) return false;
    // Six digits get an opaque alpha: "#FF8000" becomes 0xFF8000FF.
    color = FromNumber(text.size() == 7 ? number << 8 | 0xFF : number);
    return true;
}

/// Separates a text from its tags. What looks like a tag and is none stays in the text.
class TagReader {
public:
    TagReader(std::string_view text, const TextStyle& style, Color color) {
        result.styles.push_back({color, style.bold});
        while (!text.empty()) {
            // If no tag is taken, only the '<' becomes a letter and reading goes on right after
            // it. So "<<b>x" gives a '<' and a bold x.
            if (style.tags && text.front() == '<')
                if (const auto end = text.find('>'); end != text.npos && TakeTag(text.substr(1, end - 1))) {
                    text.remove_prefix(end + 1);
                    continue;
                }
            result.letters += Base::TakeCodePoint(text);
            result.styleOf.push_back(static_cast<std::uint16_t>(current.back().styleIndex));
        }
    }

    TaggedText result;

private:
    struct Open {
        // A view into the source text, compared with the closing tag.
        std::string_view tag;
        std::size_t styleIndex;
    };

    // Gets what stands between '<' and '>'. If it returns false, nothing has changed, and the
    // caller keeps the characters as text.
    bool TakeTag(std::string_view tag) {
        if (tag.starts_with('/')) {
            // A closing tag must match the innermost open one: in "<b><color=red></b>" the "</b>"
            // stays in the text. The lowest entry is never closed; without the check of the size,
            // "</>" would match its empty name.
            if (current.size() == 1 || current.back().tag != tag.substr(1)) return false;
            current.pop_back();
            return true;
        }
        const auto equals = tag.find('=');
        const std::string_view name = tag.substr(0, equals);
        std::string_view value = equals == tag.npos ? std::string_view() : tag.substr(equals + 1);
        if (value.size() >= 2 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
        // Begins with the enclosing style, so that tags add up: bold text within red is bold and
        // red.
        TagStyle newStyle = result.styles[current.back().styleIndex];
        if (name == "b" && value.empty()) {
            newStyle.bold = true;
        } else if (name == "material" && !value.empty()) {
            const auto known = std::find(result.materials.begin(), result.materials.end(), value);
            // The index is taken before emplace_back(), which may invalidate `known`. For a new
            // name it equals the old size, which is where the name is then added.
            newStyle.material = static_cast<std::size_t>(known - result.materials.begin());
            if (known == result.materials.end()) result.materials.emplace_back(value);
        } else if (name != "color" || !ReadColor(value, newStyle.color)) {
            return false;
        }
        // Equal styles share one index, so the letters of two neighbouring "<b>" tags can still be
        // shaped as one run.
        const auto found = std::find(result.styles.begin(), result.styles.end(), newStyle);
        current.push_back({name, static_cast<std::size_t>(found - result.styles.begin())});
        if (found == result.styles.end()) result.styles.push_back(newStyle);
        return true;
    }

    // The open tags, innermost last. The first entry is no tag but style 0, so back() is valid at
    // any time.
    std::vector<Open> current{{"", 0}};
};

constexpr char32_t Dash = U'\u2014';

// 0x200B is the zero-width space, which allows a line break where nothing is to be seen.
bool IsBlank(char32_t letter) { return letter == ' ' || letter == '\t' || letter == 0x200B; }

/// Letters such as those of Chinese: a line may end before each of them.
bool IsIdeograph(char32_t letter) {
    return (letter >= 0x3040 && letter < 0xA4D0) || (letter >= 0xAC00 && letter < 0xD7A4);
}

bool IsDigit(char32_t letter) { return letter >= '0' && letter <= '9'; }

/// Words that belong to the word after them.
constexpr std::u32string_view LinkingWords[] = {U"an", U"and", U"at", U"of",  U"the", U"to",  U"без", U"во", U"для",
                                                U"до", U"за",  U"из", U"или", U"ко",  U"на",  U"не",  U"ни", U"но",
                                                U"об", U"от",  U"по", U"под", U"со",  U"над", U"при"};

// `word` must not be empty, as its first letter is read. Only that letter may be a capital: 'T' +
// 0x20 is 't', so "The" is found, but "THE" is not.
bool IsLinkingWord(std::u32string_view word) {
    return std::ranges::any_of(LinkingWords, [word](std::u32string_view linking) {
        const bool isCapital = word.front() + 0x20 == linking.front(); // in Latin and Cyrillic
        return word.size() == linking.size() && word.substr(1) == linking.substr(1) &&
               (isCapital || word.front() == linking.front());
    });
}

/// Everything about the text that does not depend on its size: glyphs and widths for a font size of 1.
class ShapedText {
public:
    struct GlyphOnLine {
        // Index of the letter that the glyph was shaped from. Several glyphs may have the same
        // one.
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
        // The `<=` gives an empty text one empty paragraph, and "a\n" a second one after its line
        // break. So there is at least one paragraph, and later at least one line.
        for (std::size_t first = 0; first <= count;) {
            const std::size_t end = std::min(text.letters.find(U'\n', first), count);
            ShapeParagraph(first, end);
            paragraphs.push_back({first, end});
            first = end + 1;
        }
    }

    // `end` is the index after the last letter.
    struct TextRange {
        std::size_t first, end;
    };

    /// Breaks the paragraphs into lines no wider than `maxWidth`, for a font size of 1. Phrases such as "the garden" or
    /// "10 coins" stay together if this needs no further line. If `isEven`, the lines are about equally long; otherwise
    /// the last one may be a single word.
    std::vector<TextRange> BreakLines(float maxWidth, bool isEven = false) const {
        std::vector<TextRange> lines;
        for (const TextRange& paragraph : paragraphs) {
            // Breaking between words sets the number of lines that the stricter attempts below
            // must not exceed.
            auto paragraphLines = BreakParagraph(paragraph, maxWidth, Breaks::BetweenWords);
            Breaks breaks = Breaks::BetweenPhrases;
            // Refers to the variable `breaks`, so after a return to BetweenWords it also judges by
            // the weaker rules.
            const auto isAsGood = [&](const std::vector<TextRange>& tried) {
                return tried.size() == paragraphLines.size() && BreaksOnlyAtGoodPlaces(tried, breaks);
            };
            auto phrases = BreakParagraph(paragraph, maxWidth, breaks);
            if (isAsGood(phrases)) {
                paragraphLines = std::move(phrases);
            } else {
                breaks = Breaks::BetweenWords;
            }
            // Halves the interval to find about the narrowest width that still gives the same
            // number of lines. With a limit of 10 it tries 5; if that needs a further line, 7.5 is
            // next. `paragraphLines` holds the lines for `wideEnough` throughout. An infinite
            // width does not get here, since it leaves the paragraph on one line.
            float tooNarrow = 0, wideEnough = maxWidth;
            while (isEven && paragraphLines.size() > 1 && wideEnough - tooNarrow > 0.1f) {
                const float middle = (tooNarrow + wideEnough) / 2;
                auto tried = BreakParagraph(paragraph, middle, breaks);
                const bool isSame = isAsGood(tried);
                if (isSame) paragraphLines = std::move(tried);
                (isSame ? wideEnough : tooNarrow) = middle;
            }
            lines.insert(lines.end(), paragraphLines.begin(), paragraphLines.end());
        }
        return lines;
    }

    /// Returns whether a line begins in the middle of a word.
    bool CutsWord(const std::vector<TextRange>& lines) const {
        return std::ranges::any_of(lines, [this](const TextRange& line) {
            // The first line has no letter before it that could be looked at.
            if (line.first == 0) return false;
            const char32_t previous = text.letters[line.first - 1];
            return previous != U'\n' && !IsBlank(previous) && !MayBreakBefore(line.first, Breaks::BetweenWords);
        });
    }

    /// Blanks at the end of the line do not count.
    float WidthOf(TextRange line) const {
        while (line.end > line.first && IsBlank(text.letters[line.end - 1])) --line.end;
        // Summed by letter and not by glyph, so the direction of writing makes no difference.
        float width = 0;
        for (std::size_t i = line.first; i < line.end; ++i) width += widths[i];
        return width;
    }

    /// Returns the glyphs of a line from left to right.
    std::vector<GlyphOnLine> GlyphsOf(TextRange line) const {
        std::vector<GlyphOnLine> found;
        // A run can extend over several lines, so only the glyphs of this line are taken. Their
        // order within the run stays as Shape() returned it; just whole runs change places below.
        const auto take = [&](const Run& run) {
            for (const GlyphOnLine& glyph : run.glyphs)
                if (glyph.letter >= line.first && glyph.letter < line.end) found.push_back(glyph);
        };
        std::vector<const Run*> onLine;
        for (const Run& run : runs)
            if (run.first < line.end && run.end > line.first) onLine.push_back(&run);
        // Reverses all sequences of runs at or above each level, from the highest level down.
        int maxLevel = 0;
        for (const Run* run : onLine) maxLevel = std::max(maxLevel, run->level);
        // Example: runs A to E with the levels 0, 1, 2, 1, 0. Level 2 reverses C alone, level 1
        // then reverses B, C, D, and the result is A, D, C, B, E.
        for (int level = maxLevel; level > 0; --level)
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
    // Each place that BetweenPhrases allows is allowed by BetweenWords, too.
    enum class Breaks : std::uint8_t {
        BetweenWords,
        BetweenPhrases, // not within quotations either, nor after linking words such as "the", nor after numbers
    };

    /// No line begins with a dash, ends with a word of one letter, such as "a", or breaks a number, such as "12 500".
    bool MayBreakBefore(std::size_t letter, Breaks breaks) const {
        // `letter` must not be 0. The callers ask only about places after the beginning of a
        // paragraph.
        const char32_t previous = text.letters[letter - 1];
        if (text.letters[letter] == Dash) return false;
        // Without a blank, a line can break only after a hyphen or before an ideograph.
        if (!IsBlank(previous)) return previous == U'-' || IsIdeograph(text.letters[letter]);
        const std::u32string_view word = WordBefore(letter - 1);
        // Must come before the check for words of one letter, since a dash that stands alone is
        // one, and a line may end with it. The word is empty after a second blank.
        if (word.empty() || word == std::u32string_view(&Dash, 1)) return true;
        if (word.size() == 1 || (IsDigit(word.back()) && IsDigit(text.letters[letter]))) return false;
        return breaks == Breaks::BetweenWords ||
               !(IsLinkingWord(word) || std::ranges::all_of(word, IsDigit) || IsInQuotation(letter));
    }

    bool IsInQuotation(std::size_t letter) const {
        // The nearest mark before the letter decides: an opening one means that the letter is
        // inside. A line break counts as a mark as well, so a quotation does not reach into the
        // next paragraph.
        const std::size_t mark = text.letters.find_last_of(U"«»“”\n", letter - 1);
        return mark != text.letters.npos && (text.letters[mark] == U'«' || text.letters[mark] == U'“');
    }

    /// Returns the word that ends before `end`. It is empty after a blank.
    std::u32string_view WordBefore(std::size_t end) const {
        std::size_t first = end;
        while (first > 0 && !IsBlank(text.letters[first - 1]) && text.letters[first - 1] != U'\n') --first;
        return std::u32string_view(text.letters).substr(first, end - first);
    }

    /// Returns false if a line begins where MayBreakBefore() forbids it, such as within a word.
    bool BreaksOnlyAtGoodPlaces(const std::vector<TextRange>& lines, Breaks breaks) const {
        // The first line begins with the paragraph and needs no check. BreakParagraph() returns at
        // least one line, so begin() + 1 is valid.
        return std::all_of(lines.begin() + 1, lines.end(),
                           [&](const TextRange& line) { return MayBreakBefore(line.first, breaks); });
    }

    /// Returns where a line breaks if there is no good place for it: at the last blank, or else within a word that is
    /// too long.
    std::size_t LastResort(std::size_t first, std::size_t end) const {
        // The result is greater than `first` in either case, provided that `end` is. So each line
        // gets at least one letter.
        for (std::size_t i = end; i > first; --i)
            if (IsBlank(text.letters[i - 1])) return i;
        return end;
    }

    // Fills each line as far as possible, and breaks at the last permitted place once a letter
    // goes beyond `maxWidth`.
    std::vector<TextRange> BreakParagraph(const TextRange& paragraph, float maxWidth, Breaks breaks) const {
        std::vector<TextRange> lines;
        std::size_t first = paragraph.first, lastBreak = first;
        float width = 0, widthAtBreak = 0;
        for (std::size_t i = first; i < paragraph.end; ++i) {
            if (i > first && MayBreakBefore(i, breaks)) {
                lastBreak = i;
                widthAtBreak = width;
            }
            width += widths[i];
            // Blanks may extend beyond the edge, as WidthOf() ignores them at the end of a line.
            // The first letter of a line stays even if it is too wide by itself; otherwise the
            // line would be empty.
            if (width <= maxWidth || IsBlank(text.letters[i]) || i == first) continue;
            // No permitted place has been found since the line began.
            if (lastBreak == first) {
                lastBreak = LastResort(first, i);
                widthAtBreak = std::accumulate(&widths[first], &widths[lastBreak], 0.0f);
            }
            lines.push_back({first, lastBreak});
            first = lastBreak;
            // What remains is the width of the letters already moved to the next line. Example:
            // "aa bb" with letters 1 wide and a limit of 4 overflows at the last b with 5; the
            // break after the blank is at 3, so the new line begins with 2.
            width -= widthAtBreak;
        }
        lines.push_back({first, paragraph.end});
        return lines;
    }

    // Neighbouring letters with the same level, style and font, which are shaped together. `runs`
    // has them in the order of the text, not of the screen.
    struct Run {
        std::size_t first, end;
        int level;
        std::vector<GlyphOnLine> glyphs;
    };

    void FindLevels(std::size_t first, std::size_t end) {
        // All letters before Hebrew are written from left to right.
        const auto isSimple = [](char32_t letter) { return letter < 0x590; };
        // Levels stay 0, as set by the constructor. An empty paragraph ends here as well, so
        // FriBidi gets at least one letter.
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
        // A neutral direction lets FriBidi find that of the paragraph from its letters.
        FriBidiParType direction = FRIBIDI_PAR_ON;
        // Returns 0 on failure. The paragraph is then treated as written from left to right.
        if (!fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), count, &direction, found.data()))
            return;
        std::copy(found.begin(), found.end(), levels.begin() + static_cast<std::ptrdiff_t>(first));
    }

    void ShapeParagraph(std::size_t first, std::size_t end) {
        FindLevels(first, end);
        while (first < end) {
            Font* font = &style.font->FontFor(text.letters[first]);
            // Blanks join the run whatever font they have, so that words from a fallback font are
            // not split at each blank.
            const auto belongs = [&](std::size_t i) {
                return levels[i] == levels[first] && text.styleOf[i] == text.styleOf[first] &&
                       (IsBlank(text.letters[i]) || &style.font->FontFor(text.letters[i]) == font);
            };
            std::size_t stop = first + 1;
            while (stop < end && belongs(stop)) ++stop;
            Run run{first, stop, levels[first], {}};
            for (const auto& glyph : font->Shape(text.letters, first, stop - first, levels[first] % 2 != 0)) {
                // Letter spacing is relative to the font size: 0.1 adds 2 at a size of 20.
                const float advance = glyph.advance + style.letterSpacing;
                run.glyphs.push_back({glyph.cluster, glyph.glyph, advance, glyph.offset, font});
                // Adds up all glyphs of one letter. A letter that was merged into another one's
                // glyph keeps the width 0, so the sum for a line is still right.
                widths[glyph.cluster] += advance;
            }
            runs.push_back(std::move(run));
            first = stop;
        }
    }

    // Both are only referred to and must live longer than this object.
    const TaggedText& text;
    const TextStyle& style;
    std::vector<float> widths; // advance of each letter
    std::vector<int> levels;   // odd ones are written from right to left
    std::vector<Run> runs;
    std::vector<TextRange> paragraphs;
};

// Infinity needs no special case: divided by a font size it stays infinite, and no width exceeds
// it.
constexpr float NoLimit = std::numeric_limits<float>::infinity();

struct Sized {
    float fontSize = 0;
    std::vector<ShapedText::TextRange> lines;
    Vector2 size;
};

Sized SizeAt(float fontSize, const ShapedText& shaped, const TextStyle& style, float maxWidth, bool isEven = false) {
    // Widths are those for a font size of 1, so the limit is converted: 200 at a size of 20
    // becomes 10.
    Sized sized{fontSize, shaped.BreakLines(style.wrap ? maxWidth / fontSize : NoLimit, isEven), {}};
    for (const auto& line : sized.lines) sized.size.x = std::max(sized.size.x, shaped.WidthOf(line) * fontSize);
    const float lineHeight = style.font->LineHeight() * style.lineSpacing;
    const float firstLine = style.font->Ascent() - style.font->Descent();
    // The first line counts from ascent to descent, each further one adds a line height. With
    // ascent 0.8, descent -0.2 and line height 1.2, three lines at size 10 are (1 + 2.4) * 10 = 34
    // high.
    sized.size.y = (firstLine + lineHeight * static_cast<float>(sized.lines.size() - 1)) * fontSize;
    return sized;
}

// Chooses the largest size, to within 0.25, at which the text fits and no word is cut. A limit of
// 0 or less means none.
Sized Fit(const ShapedText& shaped, const TextStyle& style, Vector2 limits) {
    const float maxWidth = limits.x > 0 ? limits.x : NoLimit, maxHeight = limits.y > 0 ? limits.y : NoLimit;
    const auto fits = [&](float fontSize) {
        const Sized sized = SizeAt(fontSize, shaped, style, maxWidth);
        // The tolerance absorbs rounding, as the width was divided by the font size and is
        // multiplied by it again.
        return sized.size.x <= maxWidth + 0.01f && sized.size.y <= maxHeight + 0.01f && !shaped.CutsWord(sized.lines);
    };
    float fontSize = style.size;
    if (style.smallestSize > 0 && !fits(fontSize)) {
        // If nothing fits, this size is used all the same. std::min() keeps a `smallestSize` above
        // the normal size from enlarging the text.
        fontSize = std::min(style.smallestSize, style.size);
        // `large` is a size that did not fit. Between 10 and 40 the first attempt is 25; if it
        // fits, 32.5 follows.
        for (float large = style.size; large - fontSize > 0.25f;) {
            const float middle = (fontSize + large) / 2;
            (fits(middle) ? fontSize : large) = middle;
        }
    }
    // Only centred text gets even lines. Their number stays the same, so the height that was
    // tested still holds.
    return SizeAt(fontSize, shaped, style, maxWidth, style.align == TextAlign::Center);
}

} // namespace

TextLayout TextLayout::Make(std::string_view source, const TextStyle& style, Rect area, Color color) {
    TextLayout layout;
    // Without a font the layout is empty, with no lines and no letters.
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
    // y points up, so the text starts at the upper edge and goes down. With y 0, height 100, a
    // text 40 high in the middle, ascent 0.8 and size 20, the first baseline is at 100 - 30 - 16 =
    // 54.
    float baseline = area.y + area.height - fromTop - style.font->Ascent() * fontSize;
    for (const auto& range : sized.lines) {
        TextLine line{static_cast<int>(layout.letters.size()), 0, 0, shaped.WidthOf(range) * fontSize, baseline};
        // Negative if the line is wider than the area; a centred line then extends beyond both
        // sides equally.
        const float freeWidth = area.width - line.width;
        line.left = area.x + (style.align == TextAlign::Left     ? 0
                              : style.align == TextAlign::Center ? freeWidth / 2
                                                                 : freeWidth);
        float pen = line.left;
        // Letters are stored from left to right as seen, so where text runs from right to left,
        // their order differs from that in the string.
        for (const auto& shapedGlyph : shaped.GlyphsOf(range)) {
            const TagStyle& tagStyle = text.styles[text.styleOf[shapedGlyph.letter]];
            // Boldness matters only from here on; Shape() is not told of it, so it does not affect
            // the line breaks.
            const Glyph& glyph = shapedGlyph.font->GetGlyph(shapedGlyph.glyph, tagStyle.bold);
            TextLetter letter{text.letters[shapedGlyph.letter], static_cast<int>(layout.lines.size())};
            // Letters without a picture, such as blanks, are stored too and count in the indexes.
            letter.isVisible = glyph.box.width > 0;
            letter.baseline = baseline;
            letter.font = shapedGlyph.font;
            letter.material = tagStyle.material;
            letter.bounds = {pen + (shapedGlyph.offset.x + glyph.box.x) * fontSize,
                             baseline + (shapedGlyph.offset.y + glyph.box.y) * fontSize, glyph.box.width * fontSize,
                             glyph.box.height * fontSize};
            const Vector2 low = letter.bounds.Min(), high = letter.bounds.Max();
            const Vector2 topLeft = glyph.place.Min(), bottomRight = glyph.place.Max(); // y points down in the picture
            // Lower left, upper left, upper right, lower right. `pixels` must have the same order,
            // and Text::LayOut() relies on it for the gradient.
            const Vector2 corners[] = {low, {low.x, high.y}, high, {high.x, low.y}};
            const Vector2 pixels[] = {{topLeft.x, bottomRight.y}, topLeft, {bottomRight.x, topLeft.y}, bottomRight};
            std::copy_n(corners, 4, letter.corners);
            std::copy_n(pixels, 4, letter.picturePlaces);
            std::fill_n(letter.colors, 4, tagStyle.color);
            pen += shapedGlyph.advance * fontSize;
            layout.letters.push_back(letter);
        }
        line.letterCount = static_cast<int>(layout.letters.size()) - line.firstLetter;
        layout.lines.push_back(line);
        // The same step as in SizeAt(), so that the lines fill exactly the height measured there.
        baseline -= style.font->LineHeight() * style.lineSpacing * fontSize;
    }
    return layout;
}

// Measures at the full `style.size`, without shrinking to `smallestSize` and without evening out
// centred lines. The colour has no influence on the size and is left empty.
Vector2 TextLayout::Measure(std::string_view source, const TextStyle& style, float maxWidth) {
    if (!style.font) return {};
    const TaggedText text = std::move(TagReader(source, style, {}).result);
    return SizeAt(style.size, ShapedText(text, style), style, maxWidth > 0 ? maxWidth : NoLimit).size;
}

} // namespace Engine
