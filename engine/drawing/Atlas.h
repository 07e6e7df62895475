#pragma once

#include "base/Result.h"

#include <map>
#include <memory>
#include <string>

namespace Engine {

class Sprite;
class Texture;

/// Sprites that the content build has packed into one or several textures, with a description file. `texture` is the
/// first of these textures.
struct Atlas {
    std::string name;
    std::shared_ptr<Texture> texture;
    std::map<std::string, std::shared_ptr<Sprite>, std::less<>> sprites;

    /// Reads a description such as "art/ui.atlas", and opens its pictures. It has the name of each picture, and below
    /// that a line for each of its sprites. The format is that simple because the game reads thousands of sprites at
    /// each start. Errors name the line.
    static Base::Result<Atlas> Load(const std::string& descriptionPath);
    /// Returns the line of a sprite in the description, with the line end.
    static std::string LineOf(Sprite sprite);

    /// Returns null if there is no such sprite.
    std::shared_ptr<Sprite> Find(std::string_view sprite) const;
};

} // namespace Engine
