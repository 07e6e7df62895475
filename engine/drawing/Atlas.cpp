#include "engine/drawing/Atlas.h"

#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"

#include <nlohmann/json.hpp>

#include <array>
#include <filesystem>

namespace Engine {

namespace {

using Json = nlohmann::json;

Base::Vector2 ToVector(const Json& from) {
    const auto two = from.get<std::array<float, 2>>();
    return {two[0], two[1]};
}

Sprite ReadSprite(const Json& from, std::shared_ptr<Texture> texture) {
    Sprite sprite;
    const auto rectangle = from.at("rectangle").get<std::array<float, 4>>();
    sprite.rectangle = {rectangle[0], rectangle[1], rectangle[2], rectangle[3]};
    sprite.pixelSize = ToVector(from.at("size"));
    sprite.trimmed = ToVector(from.at("trimmed"));
    if (const auto pivot = from.find("pivot"); pivot != from.end()) sprite.pivot = ToVector(*pivot);
    if (const auto border = from.find("border"); border != from.end()) {
        const auto sides = border->get<std::array<float, 4>>();
        sprite.border = {sides[0], sides[1], sides[2], sides[3]};
    }
    sprite.pixelsPerUnit = from.value("pixelsPerUnit", sprite.pixelsPerUnit);
    const Base::Vector2 end = sprite.rectangle.Max();
    if (sprite.rectangle.x < 0 || sprite.rectangle.y < 0 || end.x > float(texture->width) ||
        end.y > float(texture->height) || !(sprite.pixelsPerUnit > 0))
        throw std::runtime_error("it does not lie in the picture");
    sprite.texture = std::move(texture);
    return sprite;
}

} // namespace

Base::Result<Atlas> Atlas::Load(const std::string& path) {
    const auto text = Files::Read(path);
    if (!text) return Base::Error{"the file cannot be read", {}};
    Atlas atlas;
    std::string place;
    try {
        const Json description = Json::parse(*text);
        const std::filesystem::path folder = std::filesystem::path(path).parent_path();
        std::map<std::string, std::shared_ptr<Texture>> pictures;
        const auto load = [&](const std::string& name) {
            auto& texture = pictures[name];
            if (texture) return texture;
            const auto picturePath = Files::Inside(folder.string(), name);
            if (!picturePath) throw std::runtime_error("the picture lies outside the folder");
            auto picture = LoadPicture(*picturePath);
            if (!picture) throw std::runtime_error(picture.GetError().ToText());
            return texture = *picture;
        };
        atlas.name = std::filesystem::path(path).stem().string();
        atlas.texture = load(description.at("picture"));
        for (auto& [name, sprite] : description.at("sprites").items()) {
            place = "sprite '" + name + "'";
            auto& made = atlas.sprites[name] = std::make_shared<Sprite>(
                ReadSprite(sprite, sprite.contains("picture") ? load(sprite.at("picture")) : atlas.texture));
            made->name = name;
        }
    } catch (const std::exception& error) {
        return Base::Error{error.what(), place};
    }
    return atlas;
}

std::shared_ptr<Sprite> Atlas::Find(std::string_view sprite) const {
    const auto found = sprites.find(sprite);
    return found == sprites.end() ? nullptr : found->second;
}

} // namespace Engine
