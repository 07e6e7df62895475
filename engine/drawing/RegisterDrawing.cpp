/*
 * Teaches a Content to make the drawing components, to keep materials as records and to load
 * atlases, textures and sprites. Atlases and textures are read from a path, by functions that hand
 * back an untyped shared pointer or an error. Sprites have no file of their own: their functions
 * load the atlas through the same Content and look inside it. These functions hold a reference to
 * the Content, which must outlive them.
 */
#include "engine/drawing/RegisterDrawing.h"

#include "engine/content/Content.h"
#include "engine/drawing/Atlas.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Line.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Mesh.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteMask.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/drawing/TileMap.h"
#include "engine/particles/ParticleEffect.h"

namespace Engine {

namespace {

using Loaded = Base::Result<std::shared_ptr<void>>;

Loaded LoadAtlas(const std::string&, const std::string& path) {
    auto atlas = Atlas::Load(path);
    if (!atlas) return atlas.GetError();
    return std::shared_ptr<void>(std::make_shared<Atlas>(std::move(*atlas)));
}

Loaded LoadTexture(const std::string&, const std::string& path) {
    auto picture = LoadPicture(path);
    // Passes on the text alone and leaves the second part of the error empty.
    if (!picture) return Base::Error{picture.GetError().text, {}};
    return std::shared_ptr<void>(*picture);
}

} // namespace

void RegisterDrawing(Content& content) {
    content.components
        .Add<Camera, SpriteRenderer, SpriteMask, SortingGroup, Line, Trail, TileMap, MeshRenderer, ParticleEffect>();
    content.AddRecords<Material>("materials");
    content.AddKind<Atlas>({"art", ".atlas", LoadAtlas});
    content.AddKind<Texture>({"art", ".blocks", LoadTexture});

    // "ui/Star" is the sprite "Star" in the atlas "ui"; "Star" is the one in an atlas of the same name.
    AssetKind sprites{.folder = "art", .extension = "", .areParts = true};
    sprites.load = [&content](const std::string& address, const std::string&) -> Loaded {
        // Without a slash, rfind gives npos: substr(0, npos) is the whole address, and npos + 1
        // wraps to 0, so the name is the whole address too.
        const auto slash = address.rfind('/');
        const std::string atlasName = address.substr(0, slash), name = address.substr(slash + 1);
        const auto atlas = content.Load<Atlas>(atlasName);
        const auto sprite = atlas ? atlas->Find(name) : nullptr;
        // Points at the sprite but shares ownership of the atlas, which so lives as long as the
        // sprite is held. A missing atlas or sprite gives an empty pointer, not an error.
        return sprite ? std::shared_ptr<void>(atlas, sprite.get()) : std::shared_ptr<void>();
    };
    sprites.list = [&content](const std::string& folder) {
        std::vector<std::string> addresses;
        if (const auto atlas = content.Load<Atlas>(folder))
            for (auto& [name, sprite] : atlas->sprites) addresses.push_back(folder + "/" + name);
        return addresses;
    };
    content.AddKind<Sprite>(std::move(sprites));
}

} // namespace Engine
