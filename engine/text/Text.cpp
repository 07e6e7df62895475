/*
 * Lays out a text when its layout is asked for and turns the letters into textured quads. Changes
 * of text or style go through FieldsChanged(), which marks the layout as outdated, and Layout()
 * makes it again at the next use. Selection and poses only cause a redraw, since Build() applies
 * them on top of the finished layout. Fonts keeps the fonts it has loaded and copies a font's
 * glyph picture into a texture when the picture's version has changed.
 */
#include "engine/text/Text.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Font.h"

#include <algorithm>

namespace Engine {

using Base::Vector2;

namespace {

// Scales and turns about `middle`: the corners are taken relative to it, and the matrix puts them
// back at the middle plus the offset.
void Apply(const LetterPose& pose, Vector2 middle, Vertex (&corners)[4]) {
    const Base::Matrix matrix = Base::Matrix::Place(
        middle + pose.offset, Base::Quaternion::Euler({0, 0, pose.rotation}), {pose.scale.x, pose.scale.y, 1});
    for (Vertex& corner : corners) {
        corner.position = matrix.Point(corner.position - Base::Vector3(middle));
        corner.color.a *= pose.alpha;
    }
}

} // namespace

// --- Text

const TextStyle& Text::GetStyleWithFont() const {
    // Looked up by name at first use and then kept in the style. A font given to SetStyle() takes
    // precedence over the name.
    if (!style.font) style.font = App().fonts.Find(font);
    return style;
}

void Text::Describe(Base::Fields& f) {
    Graphic::Describe(f);
    f("text", text)("font", font)("size", style.size)("bold", style.bold)("align", style.align)("place", style.place);
    f("wrap", style.wrap)("tags", style.tags)("letterSpacing", style.letterSpacing)("lineSpacing", style.lineSpacing);
    f("smallestSize", style.smallestSize)("top", top)("bottom", bottom);
}

void Text::FieldsChanged() {
    // Must come first, so that a handler of Changed that asks for the layout gets the new one.
    needsLayout = true;
    Graphic::FieldsChanged();
    Changed.RaiseGuarded([this] { Log::Exception("a change of the text of '" + Object().Name() + "'"); });
}

void Text::CopiedFrom(const Component& original) {
    Graphic::CopiedFrom(original);
    const auto& other = static_cast<const Text&>(original);
    // Describe() lists only the font's name, not the font that the style holds.
    style.font = other.style.font;
}

void Text::SetText(std::string value) {
    if (value == text) return;
    text = std::move(value);
    FieldsChanged();
}

void Text::SetSelected(bool value) {
    if (std::exchange(isSelected, value) != value) Redraw();
}

void Text::SetStyle(TextStyle value) {
    style = std::move(value);
    FieldsChanged();
}

void Text::SetFontSize(float value) {
    if (value == style.size) return;
    style.size = value;
    FieldsChanged();
}

void Text::SetGradient(Base::Color newTop, Base::Color newBottom) {
    top = newTop;
    bottom = newBottom;
    FieldsChanged();
}

void Text::SetPose(std::size_t letter, const LetterPose& pose) {
    // Entries in between are neutral: a pose for letter 5 in an empty list makes six entries, of
    // which the first five change nothing.
    if (letter >= poses.size()) poses.resize(letter + 1);
    poses[letter] = pose;
    Redraw();
}

void Text::ResetPoses() {
    poses.clear();
    Redraw();
}

const TextLayout& Text::Layout() const {
    // The rectangle is compared too, so that a new size leads to a new layout even without
    // FieldsChanged().
    if (needsLayout || laidOutIn != Rectangle().OwnRect()) LayOut();
    return layout;
}

std::vector<TextLetter>& Text::Letters() {
    Layout();
    return layout.letters;
}

void Text::LayOut() const {
    laidOutIn = Rectangle().OwnRect();
    needsLayout = false;
    layout = TextLayout::Make(text, GetStyleWithFont(), laidOutIn);
    // Corners 1 and 2 are the upper ones, in the order set by TextLayout::Make(). The text's own
    // colour follows only in Build().
    for (TextLetter& letter : layout.letters)
        for (int corner = 0; corner < 4; ++corner)
            letter.colors[corner] = letter.colors[corner] * (corner == 1 || corner == 2 ? top : bottom);
}

SizeWish Text::Wish(Axis axis) const {
    // The height of a wrapped text depends on the width it has now. The width itself is measured
    // without a limit, as if no line had to wrap.
    const float maxWidth = axis == Axis::Vertical && style.wrap ? Rectangle().OwnRect().width : 0;
    const Vector2 size = PreferredSize(maxWidth);
    return {0, axis == Axis::Horizontal ? size.x : size.y, -1};
}

const std::shared_ptr<Material>& Text::StandardMaterial() const { return App().drawing.StandardMaterial("Text"); }

/// Adds a coloured strip for each line, to be drawn behind the letters.
void Text::AddSelection(std::vector<Part>& parts) const {
    constexpr Base::Color SelectionColor(0.3f, 0.65f, 1, 0.5f);
    const TextLayout& lines = Layout();
    // Without a font the layout has no letters, so this also keeps a null font from being used
    // below.
    if (lines.letters.empty()) return;
    // Descent is negative, so each strip begins below the baseline. The layout's font size counts
    // here, as it may be smaller than style.size.
    const float ascent = style.font->Ascent() * lines.fontSize, descent = style.font->Descent() * lines.fontSize;
    Part& part = parts.emplace_back();
    part.material = App().drawing.StandardMaterial();
    for (const TextLine& line : lines.lines)
        part.shape.AddRect({line.left, line.baseline + descent, line.width, ascent - descent}, {0, 0, 1, 1},
                           SelectionColor);
}

void Text::Build(std::vector<Part>& parts) const {
    if (isSelected) AddSelection(parts);
    // One part for each font with each material, in the order in which they first occur. The selection has no font.
    std::vector<std::pair<const Font*, std::size_t>> keys(parts.size());
    const std::vector<TextLetter>& letters = Layout().letters;
    for (std::size_t letterIndex = 0; letterIndex < letters.size(); ++letterIndex) {
        const TextLetter& letter = letters[letterIndex];
        if (!letter.isVisible) continue;
        const std::pair key(letter.font, letter.material);
        // keys[i] belongs to parts[i], so the index for a key not found, keys.size(), is that of
        // the part added next.
        const auto partIndex = static_cast<std::size_t>(std::ranges::find(keys, key) - keys.begin());
        if (partIndex == keys.size()) {
            keys.emplace_back(key);
            Part& part = parts.emplace_back();
            part.texture = App().fonts.TextureOf(*letter.font);
            if (letter.material > 0) part.material = App().content.Load<Material>(layout.materials[letter.material]);
        }
        const Vector2 textureSize = parts[partIndex].texture->Size();
        Vertex corners[4];
        for (int i = 0; i < 4; ++i) {
            // Picture rows count downwards, texture coordinates upwards: pixel row 16 of 64
            // becomes 0.75.
            const Vector2 pixel = letter.picturePlaces[i];
            corners[i] = {
                letter.corners[i], {pixel.x / textureSize.x, 1 - pixel.y / textureSize.y}, letter.colors[i] * color};
        }
        if (letterIndex < poses.size()) Apply(poses[letterIndex], letter.bounds.Center(), corners);
        parts[partIndex].shape.AddQuad(corners);
    }
}

// --- Fonts

std::shared_ptr<Font> Fonts::Find(const std::string& name) {
    const auto known = fonts.find(name);
    if (known != fonts.end()) return known->second;
    const auto files = Files::List(folder, ".ttf");
    const bool exists = std::find(files.begin(), files.end(), name + ".ttf") != files.end();
    if (!exists && files.empty()) return nullptr;
    const std::string file = exists ? name + ".ttf" : files.front();
    const std::string fileName = file.substr(0, file.size() - 4);
    // An unknown name is stored as a second key for the first file's font. The recursion ends
    // there, since that file exists.
    if (fileName != name) return fonts[name] = Find(fileName);
    // Fallbacks form a chain in the order of file names: with A, B and C, A falls back to B and B
    // to C. upper_bound needs `files` to be sorted, and as it finds only later files, the chain
    // has an end.
    auto font = fonts[name] = Font::Load(folder + "/" + file);
    // Players' names may have letters of any script. Those that a font lacks are taken from the next font in the
    // folder.
    if (const auto next = std::ranges::upper_bound(files, file); font && next != files.end())
        font->SetFallback(Find(next->substr(0, next->size() - 4)));
    return font;
}

const std::shared_ptr<Texture>& Fonts::TextureOf(const Font& font) {
    const GlyphPicture& picture = font.Picture();
    GlyphTexture& entry = textures[&font];
    if (entry.version == picture.version) return entry.texture;
    entry.version = picture.version;
    if (!entry.texture || entry.texture->height != picture.height)
        entry.texture = std::make_shared<Texture>(picture.width, picture.height, Texture::Format::Alpha);
    // The picture's first row is its highest, the texture's its lowest.
    const auto pixels = entry.texture->ChangePixels();
    const auto width = static_cast<std::size_t>(picture.width), height = static_cast<std::size_t>(picture.height);
    for (std::size_t row = 0; row < height; ++row)
        std::copy_n(picture.distances.begin() + static_cast<std::ptrdiff_t>(row * width), width,
                    pixels.begin() + static_cast<std::ptrdiff_t>((height - 1 - row) * width));
    return entry.texture;
}

} // namespace Engine
