/*
 * Turns text into glyph numbers and positions, and glyphs into distance pictures packed into one
 * growing atlas. Load() must succeed first; callers then pick a font for a letter, shape a run of
 * text with it, and ask for each glyph by the number that shaping returned. A glyph is drawn on
 * its first request, or taken from drawings made earlier on another thread, then copied into the
 * atlas and remembered. The atlas, the pen and the remembered glyphs belong to one font and change
 * together.
 */
#include "engine/text/Font.h"

#include "engine/app/Log.h"
#include "engine/files/Files.h"
#include "engine/text/OutlineDistances.h"

#include <ft2build.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include <hb-ft.h>

namespace Engine {

namespace {

constexpr int PixelSize = 48;       // font size of the letters in the picture
constexpr int Spread = 7;           // pixels on each side of an outline that hold distances
constexpr float BoldOutset = 0.05f; // multiple of the font size
constexpr int PictureWidth = 1024;
// FreeType and the shaper count in 1/64 pixel, so one font size is 64 * 48 = 3072 units, and an
// advance of 1536 becomes 0.5.
constexpr float Units = 64.0f * PixelSize; // the library's units in one font size

} // namespace

// The destructor releases the shaper before the face it refers to, and the face before its
// library. The content goes last, as members outlive the destructor's body. The null checks matter
// because Open() can give up halfway, and faces for other threads get no shaper.
struct Font::Face {
    std::shared_ptr<const std::string> content; // the file; the library reads from it
    FT_Library library = nullptr;
    FT_Face face = nullptr;
    hb_font_t* shaper = nullptr;

    ~Face() {
        if (shaper) hb_font_destroy(shaper);
        if (face) FT_Done_Face(face);
        if (library) FT_Done_FreeType(library);
    }
};

// Defined here because destroying the pointer to Face needs the complete type, which the header
// only declares.
Font::~Font() = default;

std::shared_ptr<Font> Font::Load(const std::string& path) {
    auto content = Files::Read(path);
    if (!content) {
        Log::Error("The font " + path + " cannot be read");
        return nullptr;
    }
    const std::shared_ptr<Font> font(new Font);
    font->name = std::filesystem::path(path).stem();
    font->face = Open(std::make_shared<const std::string>(std::move(*content)));
    if (!font->face) {
        Log::Error("The font " + path + " is damaged or of a kind that cannot be used");
        return nullptr;
    }
    Face& face = *font->face;
    // The shaper takes its scale from the face, so this must come after Open() has set the pixel
    // size. It holds its own reference to the face.
    face.shaper = hb_ft_font_create_referenced(face.face);
    // Draw() loads glyphs without hinting too, so advances and shapes agree and scale evenly to
    // other sizes.
    hb_ft_font_set_load_flags(face.shaper, FT_LOAD_NO_HINTING);
    const auto em = static_cast<float>(face.face->units_per_EM);
    font->ascent = static_cast<float>(face.face->ascender) / em;
    font->descent = static_cast<float>(face.face->descender) / em;
    font->lineHeight = static_cast<float>(face.face->height) / em;
    font->picture.width = PictureWidth;
    return font;
}

// FreeType reads from the bytes without copying them, so the face shares ownership of the content.
// Each call makes a library and a face of its own, which lets another thread work on the same
// content.
std::unique_ptr<Font::Face> Font::Open(std::shared_ptr<const std::string> content) {
    auto face = std::make_unique<Face>();
    face->content = std::move(content);
    FT_Init_FreeType(&face->library);
    const auto error = FT_New_Memory_Face(face->library, reinterpret_cast<const FT_Byte*>(face->content->data()),
                                          static_cast<FT_Long>(face->content->size()), 0, &face->face);
    if (error || !FT_IS_SCALABLE(face->face)) return nullptr;
    FT_Set_Pixel_Sizes(face->face, 0, PixelSize);
    return face;
}

// Walks the chain of fallbacks; glyph number 0 means that a font lacks the letter. The chain must
// not lead back to this font, or the search for a letter that none has would not end.
Font& Font::FontFor(char32_t letter) {
    for (Font* font = this; font; font = font->fallback.get())
        if (FT_Get_Char_Index(font->face->face, letter)) return *font;
    if (letter > U' ' && unknown.insert(letter).second) {
        char number[16];
        std::snprintf(number, sizeof number, "U+%04X", static_cast<unsigned>(letter));
        Log::Warning("No font has a glyph for " + std::string(number));
    }
    return *this;
}

std::vector<Font::Shaped> Font::Shape(std::u32string_view text, std::size_t first, std::size_t count,
                                      bool rightToLeft) {
    // The buffer gets the whole text and not just the part, so that joining scripts see the
    // letters next to it, and clusters count from the start of the whole text.
    hb_buffer_t* buffer = hb_buffer_create();
    hb_buffer_add_utf32(buffer, reinterpret_cast<const std::uint32_t*>(text.data()), static_cast<int>(text.size()),
                        static_cast<unsigned>(first), static_cast<int>(count));
    hb_buffer_guess_segment_properties(buffer);
    // Guessing also fills in script and language. The caller's direction is set afterwards so that
    // it wins over a guessed one.
    hb_buffer_set_direction(buffer, rightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    hb_shape(face->shaper, buffer, nullptr, 0);
    unsigned length = 0;
    const auto* infos = hb_buffer_get_glyph_infos(buffer, &length);
    const auto* positions = hb_buffer_get_glyph_positions(buffer, &length);
    std::vector<Shaped> shaped(length);
    for (unsigned i = 0; i < length; ++i)
        shaped[i] = {
            infos[i].codepoint,
            infos[i].cluster,
            static_cast<float>(positions[i].x_advance) / Units,
            {static_cast<float>(positions[i].x_offset) / Units, static_cast<float>(positions[i].y_offset) / Units}};
    // The glyph arrays belong to the buffer, so they are copied out before it goes.
    hb_buffer_destroy(buffer);
    return shaped;
}

// Fills the atlas in rows from left to right. At pen 1000, a drawing 40 wide would end at 1040,
// past 1024, so it starts a new row below the tallest drawing of the last one.
Base::Rect Font::MakeRoom(int width, int height) {
    if (penX + width > picture.width) {
        penX = 0;
        penY += rowHeight;
        rowHeight = 0;
    }
    rowHeight = std::max(rowHeight, height);
    while (penY + rowHeight > picture.height) picture.height = std::max(256, picture.height * 2);
    // The width never changes after loading, so more height only appends rows, and places handed
    // out earlier stay valid.
    picture.distances.resize(static_cast<std::size_t>(picture.width) * static_cast<std::size_t>(picture.height));
    const Base::Rect rect{static_cast<float>(penX), static_cast<float>(penY), static_cast<float>(width),
                          static_cast<float>(height)};
    penX += width;
    return rect;
}

// Uses nothing of a Font but the given face, so Prepare() can call it on its thread. Returns an
// empty drawing for spaces and for glyphs that fail to load or render.
auto Font::Draw(const Face& face, std::uint32_t index, bool bold) -> GlyphDrawing {
    FT_GlyphSlot slot = face.face->glyph;
    if (FT_Load_Glyph(face.face, index, FT_LOAD_NO_HINTING) != 0) return {};
    const auto outset = static_cast<FT_Pos>(BoldOutset * Units);
    if (bold) {
        FT_Outline_Embolden(&slot->outline, outset);
        // Emboldening grows the outline to the right and upwards. Moving it back by half, 76 of
        // 153 units, thickens it evenly on all sides.
        FT_Outline_Translate(&slot->outline, -outset / 2, -outset / 2);
    }
    // The parts of a letter may overlap, so distances are taken from the finished picture.
    slot->outline.flags |= FT_OUTLINE_OVERLAP;
    if (slot->outline.n_points == 0 || FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0 || slot->bitmap.rows == 0)
        return {};
    const FT_Bitmap& bitmap = slot->bitmap;
    const int width = static_cast<int>(bitmap.width), height = static_cast<int>(bitmap.rows);
    if (std::max(width, height) + 2 * Spread > PictureWidth) return {}; // the font is damaged
    // The margin widens the drawing on each side: a bitmap of 20 by 30 with left 2 and top 30
    // becomes 34 by 44 with left -5 and top 37.
    return {slot->bitmap_left - Spread, slot->bitmap_top + Spread, width + 2 * Spread, height + 2 * Spread,
            OutlineDistances({bitmap.buffer, width, height, bitmap.pitch}, Spread)};
}

// The task captures the content and the letters but not the font, and opens its own face. It draws
// regular glyphs only; bold ones are drawn on first use.
void Font::Prepare(std::u32string letters) {
    pending =
        Base::BackgroundResult<std::shared_ptr<GlyphDrawings>>([content = face->content, letters = std::move(letters)] {
            auto drawings = std::make_shared<GlyphDrawings>();
            const auto threadFace = Open(content); // a face can only be used by one thread
            for (const char32_t letter : letters)
                if (const auto index = FT_Get_Char_Index(threadFace->face, letter))
                    (*drawings)[index] = Draw(*threadFace, index, false);
            return drawings;
        });
}

// Does not wait for drawings that are still being made, but draws the glyph itself. Moving a
// drawing out leaves it without distances, so each may be taken once; GetGlyph() ensures this by
// remembering its glyphs.
auto Font::TakeDrawing(std::uint32_t index, bool bold) -> GlyphDrawing {
    if (!bold && pending.IsReady())
        if (const auto found = pending.Get()->find(index); found != pending.Get()->end())
            return std::move(found->second);
    return Draw(*face, index, bold);
}

const Glyph& Font::GetGlyph(std::uint32_t index, bool bold) {
    // The lowest bit tells the weights apart: glyph 36 has key 72, or 73 in bold.
    const std::uint64_t key = std::uint64_t(index) << 1 | (bold ? 1 : 0);
    if (const auto found = glyphs.find(key); found != glyphs.end()) return found->second;

    Glyph glyph;
    if (const GlyphDrawing drawing = TakeDrawing(index, bold); drawing.width > 0) {
        glyph.place = MakeRoom(drawing.width, drawing.height);
        for (int row = 0; row < drawing.height; ++row)
            std::copy_n(drawing.distances.begin() + row * drawing.width, drawing.width,
                        picture.distances.begin() + (static_cast<int>(glyph.place.y) + row) * picture.width +
                            static_cast<int>(glyph.place.x));
        constexpr float pixel = 1.0f / PixelSize;
        // The box has its lower edge at top - height, as y points up from the baseline here: top
        // 37 and height 44 give -7 pixels, or -7/48 of the font size.
        glyph.box = {static_cast<float>(drawing.left) * pixel, static_cast<float>(drawing.top - drawing.height) * pixel,
                     static_cast<float>(drawing.width) * pixel, static_cast<float>(drawing.height) * pixel};
        ++picture.version;
    }
    // Empty glyphs are remembered too, so a space is not loaded again. References to the map's
    // elements survive later insertions.
    return glyphs.emplace(key, glyph).first->second;
}

} // namespace Engine
