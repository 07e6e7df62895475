#pragma once

#include "base/Result.h"

#include <map>
#include <memory>
#include <string>

namespace Engine {

class Sprite;
class Texture;

/// Sprites that share one texture, as the content build has packed them: a picture and a description beside it. Those
/// that found no room have a picture of their own.
struct Atlas {
    std::string name;
    std::shared_ptr<Texture> texture;
    std::map<std::string, std::shared_ptr<Sprite>, std::less<>> sprites;

    /// Reads "art/ui.atlas" and its pictures. In it stands the name of each picture, and below that a line for each of
    /// its sprites: the game reads thousands at each start. Errors name the line.
    static Base::Result<Atlas> Load(const std::string& descriptionPath);
    /// As it stands there, with the line end.
    static std::string LineOf(Sprite sprite);

    /// None, when there is no such sprite.
    std::shared_ptr<Sprite> Find(std::string_view sprite) const;
};

} // namespace Engine
