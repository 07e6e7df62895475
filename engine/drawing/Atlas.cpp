/*
 * Load() goes through the description line by line: a line without a leading blank names a
 * picture, which becomes the current texture, and a line with one becomes a sprite of that
 * texture. So the order of the lines matters. NumbersOf() fixes the order of the numbers for both
 * directions, so that what LineOf() writes is what ReadSprite() expects.
 */
#include "engine/drawing/Atlas.h"

#include "base/Text.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"

#include <array>
#include <filesystem>

namespace Engine {

namespace {

/// The numbers in the line of a sprite, in their order. Each follows a blank, and the name comes last.
auto NumbersOf(Sprite& sprite) {
    auto& [left, bottom, right, top] = sprite.border;
    return std::to_array({&sprite.rectangle.x, &sprite.rectangle.y, &sprite.rectangle.width, &sprite.rectangle.height,
                          &sprite.pixelSize.x, &sprite.pixelSize.y, &sprite.trimmed.x, &sprite.trimmed.y,
                          &sprite.pivot.x, &sprite.pivot.y, &left, &bottom, &right, &top, &sprite.pixelsPerUnit});
}

std::shared_ptr<Sprite> ReadSprite(std::string_view line, const std::shared_ptr<Texture>& texture) {
    auto sprite = std::make_shared<Sprite>();
    for (float* const number : NumbersOf(*sprite)) {
        // `line` starts with the blank before the number: for " 3 4 ..." `end` is 2, "3" is read,
        // and " 4 ..." remains. If no blank follows, the line is too short.
        const auto end = line.find(' ', 1);
        const auto read = end == line.npos ? std::nullopt : Base::ParseNumber<float>(line.substr(1, end - 1));
        if (!read) return nullptr;
        *number = *read;
        line.remove_prefix(end);
    }
    const Base::Rect& rect = sprite->rectangle;
    // A sprite line above the first picture has no texture, and fails here.
    const bool isInside = texture && rect.x >= 0 && rect.y >= 0 && rect.Max().x <= float(texture->width) &&
                          rect.Max().y <= float(texture->height);
    if (!isInside || sprite->pixelsPerUnit <= 0) return nullptr;
    // All that remains is the name, so it may contain blanks.
    sprite->name = line.substr(1);
    sprite->texture = texture;
    return sprite;
}

} // namespace

// Takes a copy because NumbersOf() needs a sprite that can be changed.
std::string Atlas::LineOf(Sprite sprite) {
    std::string line;
    for (const float* number : NumbersOf(sprite)) line += " " + Base::ToText(*number);
    return line + " " + sprite.name + "\n";
}

Base::Result<Atlas> Atlas::Load(const std::string& path) {
    const auto text = Files::Read(path);
    if (!text) return Base::Error{"the file cannot be read", {}};
    const std::filesystem::path file = path;
    Atlas atlas{.name = file.stem().string()};
    std::shared_ptr<Texture> texture;
    for (std::size_t begin = 0, end; begin < text->size(); begin = end + 1) {
        // The last line needs no line end: find() then returns npos, and the size is used.
        end = std::min(text->find('\n', begin), text->size());
        const auto line = std::string_view(*text).substr(begin, end - begin);
        if (line.starts_with(' ')) {
            auto sprite = ReadSprite(line, texture);
            if (!sprite) return Base::Error{"this is no sprite of the picture", std::string(line)};
            // A later sprite of the same name replaces the earlier one.
            atlas.sprites[sprite->name] = std::move(sprite);
            continue;
        }
        const auto picturePath = Files::Inside(file.parent_path().string(), line);
        if (!picturePath) return Base::Error{"the picture lies outside the folder", std::string(line)};
        auto picture = LoadPicture(*picturePath);
        if (!picture) return picture.GetError();
        texture = std::move(*picture);
        if (!atlas.texture) atlas.texture = texture;
    }
    return atlas;
}

std::shared_ptr<Sprite> Atlas::Find(std::string_view sprite) const {
    const auto found = sprites.find(sprite);
    return found == sprites.end() ? nullptr : found->second;
}

} // namespace Engine
