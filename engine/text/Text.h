#pragma once

#include "base/Signal.h"
#include "engine/text/TextLayout.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/TextHolder.h"

#include <map>

namespace Engine {

/// How a letter stands apart from its place in the text.
struct LetterPose {
    Base::Vector2 offset;
    float rotation = 0; // degrees, about the letter's middle
    Base::Vector2 scale{1, 1};
    float alpha = 1;
};

/// A text on a canvas. Its letters can be moved and coloured one by one.
class Text final : public Graphic, public TextHolder {
public:
    const std::string& GetText() const override { return text; }
    void SetText(std::string value) override;

    const TextStyle& Style() const { return style; }
    void SetStyle(TextStyle value);
    void SetFontSize(float value);
    /// Colours of the top and the bottom of each letter, on top of the text's own colour.
    void SetGradient(Base::Color top, Base::Color bottom);

    /// Laid out anew when something has changed; always right on the next line.
    const TextLayout& Layout() const;
    /// To be moved, turned and coloured. Lasts until the text is laid out again.
    std::vector<TextLetter>& Letters();
    /// To be called when letters have been changed.
    void LettersChanged() { Redraw(); }

    /// Letters keep their poses when the text changes; see LetterMoves.h for movements.
    LetterPose PoseOf(std::size_t letter) const { return letter < poses.size() ? poses[letter] : LetterPose(); }
    void SetPose(std::size_t letter, const LetterPose& pose);
    void ResetPoses();

    /// The text, its style or its rectangle has changed; changes of single letters do not count.
    Base::Signal<> Changed;

    /// How large it wants to be when it may be so wide; 0 is no limit.
    Base::Vector2 PreferredSize(float widest = 0) const {
        return TextLayout::Measure(text, GetStyleWithFont(), widest);
    }

    SizeWish Wish(Axis axis) const override;
    void Describe(Base::Fields& f) override;
    void FieldsChanged() override;

protected:
    const std::shared_ptr<Material>& StandardMaterial() const override;
    void Build(std::vector<Part>& parts) const override;
    void CopiedFrom(const Component& original) override;

private:
    const TextStyle& GetStyleWithFont() const;
    void LayOut() const;

    std::string text;
    mutable TextStyle style;
    std::string font; // its address; empty for the game's own
    Base::Color top, bottom;
    std::vector<LetterPose> poses; // of the first letters; the others stand as they are

    mutable TextLayout layout;
    mutable Base::Rect laidOutIn;
    mutable bool isOld = true;
};

/// The fonts of the game, with their letters as textures.
class Fonts {
public:
    explicit Fonts(std::string folder) : folder(std::move(folder)) {}

    /// By file name without its ending; the first font of the game when there is no such name.
    std::shared_ptr<Font> Find(const std::string& name);
    /// The letters that have come into the font's picture so far.
    const std::shared_ptr<Texture>& TextureOf(const Font& font);

private:
    struct Letters {
        std::shared_ptr<Texture> texture;
        int version = -1;
    };

    const std::string folder;
    std::map<std::string, std::shared_ptr<Font>> fonts;
    std::map<const Font*, Letters> textures;
};

} // namespace Engine
