#include "base/Parallel.h"
#include "engine/drawing/Atlas.h"
#include "engine/drawing/Blocks.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "tools/content/Packing.h"
#include "tools/content/Step.h"
#include "tools/content/Variants.h"

#include <cairo.h>
#include <librsvg/rsvg.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <fstream>
#include <map>
#include <memory>
#include <optional>
#include <regex>
#include <set>
#include <span>
#include <sstream>
#include <stdexcept>

// Every folder below content/art is an atlas, and every SVG file in it a sprite with the name of the file. Attributes
// of the outermost element set the properties of the sprite: the border from left, bottom, right and top in units of
// the drawing, and the pivot as a fraction of its size.
//
//     <svg width="200" height="120" data-border="40 40 40 40" data-pivot="0.5 0" data-pixels-per-unit="100">
//
// An atlas may consist of several pictures. Sprites that are shown together share one, so that little is loaded in
// vain, and textures are rarely switched while drawing. This is decided by the size of a drawing, and by the templates
// that use it:
// - a large drawing has a picture of its own,
// - drawings that only one template uses share one, such as all stages of an element of levels,
// - drawings that templates of several folders use, such as levels and windows, are separated from the others.
//
// A drawing with data-grid="8 4" is cut into 8 columns and 4 rows of sprites, "Name 0" to "Name 31", row by row from
// the top.
//
// A file beside the folders is an atlas of its own, which the game loads alone. "Name1-200.svg" makes 200 of them,
// "Name1" to "Name200", each with another variant of the drawing.

namespace ContentBuild {

namespace {

struct Source {
    Path file;
    std::string name;
    std::optional<unsigned> variant = {};
    std::string kind = {}; // drawings of the same kind share a picture
};

struct Drawing {
    std::string name, kind;
    int width = 0, height = 0; // of the whole picture
    int left = 0, top = 0;     // where the visible part begins
    int visibleWidth = 1, visibleHeight = 1;
    std::vector<std::uint32_t> pixels; // of the visible part: rows from the top, colours multiplied by alpha
    std::array<float, 4> border{};
    std::array<float, 2> pivot{0.5f, 0.5f};
    float pixelsPerUnit = 100;
    bool keepsEdges = false; // also if they are empty
};

template <std::size_t size>
void ReadNumbers(const std::string& svg, const std::string& attribute, std::array<float, size>& numbers) {
    const std::string head = svg.substr(0, svg.find('>', svg.find("<svg")));
    const auto start = head.find(attribute + "=\"");
    if (start == head.npos) return;
    std::istringstream text(head.substr(start + attribute.size() + 2));
    for (float& number : numbers)
        if (!(text >> number)) throw std::runtime_error(attribute + " needs " + std::to_string(size) + " numbers");
}

/// Copies only the visible part of the picture.
void Trim(Drawing& drawing, const std::uint32_t* pixels, int stride) {
    int left = drawing.width, right = -1, top = drawing.height, bottom = -1;
    for (int y = 0; y < drawing.height; ++y)
        for (int x = 0; x < drawing.width; ++x)
            if (drawing.keepsEdges || pixels[y * stride + x] >> 24) {
                left = std::min(left, x);
                right = std::max(right, x);
                top = std::min(top, y);
                bottom = y;
            }
    if (right < 0) left = right = top = bottom = 0; // the picture is empty
    drawing.left = left;
    drawing.top = top;
    drawing.visibleWidth = right - left + 1;
    drawing.visibleHeight = bottom - top + 1;
    for (int y = top; y <= bottom; ++y)
        drawing.pixels.insert(drawing.pixels.end(), pixels + y * stride + left, pixels + y * stride + right + 1);
}

/// Cuts a picture into the squares of its grid.
std::vector<Drawing> Cut(const Drawing& drawing, std::array<float, 2> grid, const std::uint32_t* pixels, int stride) {
    const int columns = static_cast<int>(grid[0]), rows = static_cast<int>(grid[1]);
    if (columns < 1 || rows < 1 || drawing.width % columns || drawing.height % rows)
        throw std::runtime_error("data-grid does not divide the picture");
    std::vector<Drawing> pieces(std::size_t(columns * rows), drawing);
    for (int i = 0; i < columns * rows; ++i) {
        Drawing& piece = pieces[std::size_t(i)];
        piece.name += " " + std::to_string(i);
        piece.width = drawing.width / columns;
        piece.height = drawing.height / rows;
        piece.keepsEdges = true; // the pieces must fit together
        Trim(piece, pixels + i / columns * piece.height * stride + i % columns * piece.width, stride);
    }
    return pieces;
}

/// Throws an error of the library as an exception.
[[noreturn]] void Throw(GError* error) {
    const std::string message = error->message;
    g_error_free(error);
    throw std::runtime_error(message);
}

std::vector<Drawing> Render(const Source& source) {
    std::string svg = Engine::Files::Read(source.file.string()).value_or("");
    if (source.variant) svg = DrawVariant(svg, *source.variant);
    GError* error = nullptr;
    const std::unique_ptr<RsvgHandle, void (*)(void*)> handle(
        rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(svg.data()), svg.size(), &error), g_object_unref);
    if (!handle) Throw(error);
    Drawing drawing;
    drawing.name = source.name;
    drawing.kind = source.kind;
    double width = 0, height = 0;
    if (!rsvg_handle_get_intrinsic_size_in_pixels(handle.get(), &width, &height))
        throw std::runtime_error("the drawing has no width and height in pixels");
    drawing.width = static_cast<int>(std::ceil(width));
    drawing.height = static_cast<int>(std::ceil(height));
    ReadNumbers(svg, "data-border", drawing.border);
    ReadNumbers(svg, "data-pivot", drawing.pivot);
    std::array<float, 1> pixelsPerUnit{drawing.pixelsPerUnit};
    ReadNumbers(svg, "data-pixels-per-unit", pixelsPerUnit);
    drawing.pixelsPerUnit = pixelsPerUnit[0];
    std::array<float, 2> grid{1, 1};
    ReadNumbers(svg, "data-grid", grid);
    drawing.keepsEdges = drawing.border != std::array<float, 4>{}; // the border is measured from the edges

    const std::unique_ptr<cairo_surface_t, void (*)(cairo_surface_t*)> surface(
        cairo_image_surface_create(CAIRO_FORMAT_ARGB32, drawing.width, drawing.height), cairo_surface_destroy);
    const std::unique_ptr<cairo_t, void (*)(cairo_t*)> context(cairo_create(surface.get()), cairo_destroy);
    const RsvgRectangle area{0, 0, width, height};
    if (!rsvg_handle_render_document(handle.get(), context.get(), &area, &error)) Throw(error);
    cairo_surface_flush(surface.get());
    const auto* pixels = reinterpret_cast<const std::uint32_t*>(cairo_image_surface_get_data(surface.get()));
    const int stride = cairo_image_surface_get_stride(surface.get()) / 4;
    if (grid != std::array<float, 2>{1, 1}) return Cut(drawing, grid, pixels, stride);
    Trim(drawing, pixels, stride);
    return {drawing};
}

// Pixels around each drawing, so that its neighbours don't shine through when it is drawn small.
constexpr int margin = 3;

/// Copies a drawing into the atlas and repeats its outermost pixels around it, so that nothing transparent is mixed
/// into its edges. Drawings that must fit together have these pixels in the whole margin.
void Paste(const Drawing& drawing, Box box, Engine::Texture& texture) {
    auto pixels = texture.ChangePixels();
    const int edgeWidth = drawing.keepsEdges ? margin : 1;
    for (int y = -edgeWidth; y < drawing.visibleHeight + edgeWidth; ++y) {
        for (int x = -edgeWidth; x < drawing.visibleWidth + edgeWidth; ++x) {
            const int fromX = std::clamp(x, 0, drawing.visibleWidth - 1);
            const int fromY = std::clamp(y, 0, drawing.visibleHeight - 1);
            const std::uint32_t argb = drawing.pixels[std::size_t(fromY * drawing.visibleWidth + fromX)];
            const int toX = box.x + x, toY = texture.height - 1 - (box.y + y); // a texture begins at the bottom
            const std::size_t to = std::size_t(toY * texture.width + toX) * 4;
            pixels[to] = static_cast<std::uint8_t>(argb >> 16);
            pixels[to + 1] = static_cast<std::uint8_t>(argb >> 8);
            pixels[to + 2] = static_cast<std::uint8_t>(argb);
            pixels[to + 3] = static_cast<std::uint8_t>(argb >> 24);
        }
    }
}

Engine::Sprite SpriteOf(const Drawing& drawing, Box box, int atlasHeight) {
    Engine::Sprite sprite;
    sprite.name = drawing.name;
    sprite.rectangle = {float(box.x), float(atlasHeight - box.y - drawing.visibleHeight), float(drawing.visibleWidth),
                        float(drawing.visibleHeight)};
    sprite.pixelSize = {float(drawing.width), float(drawing.height)};
    sprite.trimmed = {float(drawing.left), float(drawing.height - drawing.top - drawing.visibleHeight)};
    sprite.pivot = {drawing.pivot[0], drawing.pivot[1]};
    sprite.border = {drawing.border[0], drawing.border[1], drawing.border[2], drawing.border[3]};
    sprite.pixelsPerUnit = drawing.pixelsPerUnit;
    return sprite;
}

void Write(const Path& path, std::string_view content) {
    if (Engine::Files::Write(path.string(), content) != Engine::FileResult::Done)
        throw std::runtime_error(path.string() + " cannot be written");
}

/// An atlas that is being built.
struct AtlasOutput {
    Path description;
    std::string text;
    std::set<Path> files;
};

/// Puts drawings into one picture, or into several numbered ones if they don't fit.
void AddPictures(std::span<const Drawing> drawings, const std::string& kind, AtlasOutput& output, int number = 1) {
    std::vector<Box> boxes;
    for (auto& drawing : drawings)
        boxes.push_back({0, 0, drawing.visibleWidth + 2 * margin, drawing.visibleHeight + 2 * margin});
    const auto [width, height] = Pack(boxes);
    if (height == 0) {
        if (drawings.size() < 2) throw std::runtime_error(drawings.front().name + " is too large");
        const std::size_t half = drawings.size() / 2;
        AddPictures(drawings.first(half), kind, output, number * 2);
        AddPictures(drawings.subspan(half), kind, output, number * 2 + 1);
        return;
    }

    Engine::Texture texture(width, height);
    const std::string suffix = (kind.empty() ? "" : " " + kind) + (number > 1 ? " " + std::to_string(number) : "");
    const Path& description = output.description;
    const Path file = description.parent_path() / (description.stem().string() + suffix + ".blocks");
    output.text += file.filename().string() + "\n";
    for (std::size_t i = 0; i < drawings.size(); ++i) {
        const Box box{boxes[i].x + margin, boxes[i].y + margin, drawings[i].visibleWidth, drawings[i].visibleHeight};
        Paste(drawings[i], box, texture);
        output.text += Engine::Atlas::LineOf(SpriteOf(drawings[i], box, height));
    }
    if (!Engine::IsBlocksFileOf(file.string(), texture)) Write(file, Engine::ToBlocksFile(texture));
    output.files.insert(file);
}

std::int64_t Area(const Drawing& drawing) { return std::int64_t(drawing.visibleWidth) * drawing.visibleHeight; }

void MakeAtlas(const std::vector<Source>& sources, const Path& description) {
    std::vector<std::vector<Drawing>> drawingsBySource(sources.size());
    Base::InParallel(sources.size(), [&](std::size_t i) {
        try {
            drawingsBySource[i] = Render(sources[i]);
        } catch (const std::exception& error) {
            throw std::runtime_error(sources[i].file.string() + ": " + error.what());
        }
    });
    std::vector<Drawing> drawings;
    for (auto& sourceDrawings : drawingsBySource) std::ranges::move(sourceDrawings, std::back_inserter(drawings));
    // areas in pixels from which on a drawing, or a group of drawings of one kind, gets a picture of its own
    constexpr std::int64_t largeArea = 300'000, minPictureArea = 100'000;
    std::map<std::string, std::int64_t> areas;
    for (Drawing& drawing : drawings) {
        if (Area(drawing) > largeArea && drawings.size() > 1) drawing.kind = drawing.name;
        areas[drawing.kind] += Area(drawing);
    }
    std::map<std::string, std::vector<Drawing>> kinds;
    for (Drawing& drawing : drawings)
        kinds[areas[drawing.kind] < minPictureArea ? "" : drawing.kind].push_back(std::move(drawing));

    AtlasOutput output{description};
    for (auto& [kind, group] : kinds) AddPictures(group, kind, output);
    for (const Path& old : PicturesOf(description))
        if (!output.files.contains(old)) remove(old);
    Write(description, output.text);
}

/// For each picture, the templates that show it.
using TemplatesByPicture = std::map<std::string, std::set<Path>, std::less<>>;

TemplatesByPicture ReadTemplatesByPicture(const Path& content) {
    TemplatesByPicture templatesByPicture;
    const Path templates = content / "templates";
    for (const Path& file : FilesBelow(templates, ".json"))
        for (const std::string& text : TextsIn(file))
            if (text.find('/') != text.npos) // "tiles/Sheet 3" is a part of a drawing
                templatesByPicture[text.substr(0, text.find(' '))].insert(relative(file, templates));
    return templatesByPicture;
}

std::string KindOf(const Path& picture, const TemplatesByPicture& templatesByPicture) {
    const auto found = templatesByPicture.find(picture.generic_string());
    if (found == templatesByPicture.end()) return "";
    if (found->second.size() == 1) return "of " + found->second.begin()->stem().string();
    const auto topFolder = [](const Path& file) { return *file.begin(); };
    const bool isShared = topFolder(*found->second.begin()) != topFolder(*found->second.rbegin());
    return isShared ? "of all" : "";
}

/// Returns the file as one sprite, or all the variants that its name asks for.
std::vector<Source> ReadRange(const Path& file) {
    const std::string name = file.stem().string();
    std::smatch range;
    if (!std::regex_match(name, range, std::regex(R"((.*\D)(\d{1,4})-(\d{1,4}))"))) return {{file, name}};
    std::vector<Source> sources;
    const int first = std::stoi(range[2]), last = std::stoi(range[3]);
    for (int i = first; i <= last; ++i)
        sources.push_back({file, range[1].str() + std::to_string(i), static_cast<unsigned>(i - first)});
    return sources;
}

} // namespace

std::set<Path> PicturesOf(const Path& atlas) {
    std::set<Path> files;
    std::ifstream lines(atlas);
    for (std::string line; std::getline(lines, line);)
        if (line.ends_with(".blocks")) files.insert(atlas.parent_path() / line);
    return files;
}

std::vector<Step::Job> FindAtlases(const Path& content, const Path& target) {
    std::map<Path, std::vector<Source>> atlases;
    const TemplatesByPicture templatesByPicture = ReadTemplatesByPicture(content);
    for (const Path& file : FilesBelow(content / "art", ".svg")) {
        const Path folder = relative(file.parent_path(), content);
        if (folder != "art")
            atlases[folder].push_back(
                {file, file.stem().string(), {}, KindOf(relative(folder, "art") / file.stem(), templatesByPicture)});
        else
            for (Source& source : ReadRange(file)) atlases[folder / source.name].push_back(std::move(source));
    }
    std::vector<Step::Job> jobs;
    for (const auto& [atlas, sources] : atlases) {
        const Path result = Path(atlas).concat(".atlas");
        std::vector<Path> files;
        std::string kinds;
        for (const Source& source : sources) {
            files.push_back(source.file);
            kinds += "|" + source.kind;
        }
        jobs.push_back({result, files, [sources, path = target / result] { MakeAtlas(sources, path); }, kinds});
    }
    return jobs;
}

} // namespace ContentBuild
