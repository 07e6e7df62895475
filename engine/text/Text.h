#pragma once

#include "base/Signal.h"
#include "engine/text/TextLayout.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/TextHolder.h"

#include <map>

namespace Engine {

/// How a letter differs from its place in the layout.
struct LetterPose {
    Base::Vector2 offset;
    float rotation = 0; // degrees, about the middle of the letter
    Base::Vector2 scale{1, 1};
    float alpha = 1;
};

/// Text on a canvas. Its letters can be moved and coloured one by one.
class Text final : public Graphic, public TextHolder {
public:
    const std::string& GetText() const override { return text; }
    void SetText(std::string value) override;
    void SetSelected(bool value) override;

    const TextStyle& Style() const { return style; }
    void SetStyle(TextStyle value);
    void SetFontSize(float value);
    /// Sets colours for the top and the bottom of each letter, which are multiplied with the text's own colour.
    void SetGradient(Base::Color top, Base::Color bottom);

    /// The layout is always up to date: it is made again here if something has changed.
    const TextLayout& Layout() const;
    /// The letters of the layout, to be moved, turned and coloured. Changes last until the text is laid out again, and
    /// need a call of Redraw().
    std::vector<TextLetter>& Letters();

    /// Poses are kept when the text changes. See LetterMoves.h for tweens.
    LetterPose PoseOf(std::size_t letter) const { return letter < poses.size() ? poses[letter] : LetterPose(); }
    void SetPose(std::size_t letter, const LetterPose& pose);
    void ResetPoses();

    /// Raised when the text or its style has changed, but not for changes of single letters.
    Base::Signal<> Changed;

    /// Returns the size of the text if it may be at most this wide; 0 = no limit.
    Base::Vector2 PreferredSize(float maxWidth = 0) const {
        return TextLayout::Measure(text, GetStyleWithFont(), maxWidth);
    }

    SizeWish Wish(Axis axis) const override;
    void Describe(Base::Fields& f) override;
    void FieldsChanged() override;

protected:
    const std::shared_ptr<Material>& StandardMaterial() const override;
    void Build(std::vector<Part>& parts) const override;
    void CopiedFrom(const Component& original) override;

private:
    void AddSelection(std::vector<Part>& parts) const;
    const TextStyle& GetStyleWithFont() const;
    void LayOut() const;

    std::string text;
    bool isSelected = false;
    mutable TextStyle style;
    std::string font; // name for Fonts::Find()
    Base::Color top, bottom;
    std::vector<LetterPose> poses; // of the first letters; all others have none

    mutable TextLayout layout;
    mutable Base::Rect laidOutIn;
    mutable bool needsLayout = true;
};

/// Fonts of the game, with their letters as textures.
class Fonts {
public:
    explicit Fonts(std::string folder) : folder(std::move(folder)) {}

    /// Returns the font with this file name, without extension, or the first font if there is none.
    std::shared_ptr<Font> Find(const std::string& name);
    /// Returns a texture with all letters of the font that have been used so far.
    const std::shared_ptr<Texture>& TextureOf(const Font& font);

private:
    struct GlyphTexture {
        std::shared_ptr<Texture> texture;
        int version = -1;
    };

    const std::string folder;
    std::map<std::string, std::shared_ptr<Font>> fonts;
    std::map<const Font*, GlyphTexture> textures;
};

} // namespace Engine
