#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"

#include <memory>
#include <vector>

namespace Engine {
class Camera;
class Renderer;
class Texture;
struct View;
} // namespace Engine

namespace Dodi {

/// Mask for art of the room: materials with the shader "Masked" are only visible where the picture of this object is.
/// That picture itself is not drawn.
class RoomMask final : public Engine::Component {
public:
    static constexpr std::string_view LayerName = "Mask", MaskShader = "Custom/Mask";

    /// Returns the picture on the same object. If it is null, the mask has no effect.
    Engine::Renderer* MaskRenderer() const;

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;
};

/// List of all active masks, and the texture through which shaders see them.
class MaskMap final {
public:
    void Add(RoomMask& mask) { masks.push_back(&mask); }
    void Remove(const RoomMask& mask) { std::erase(masks, &mask); }
    /// Draws all masks, as seen from `view`, into the texture. Without any mask, masked art is visible everywhere.
    void Draw(const Engine::View& view);
    /// Drops the texture: masked art is visible everywhere.
    void Clear();

private:
    std::vector<RoomMask*> masks;
    std::shared_ptr<Engine::Texture> map;
};

/// Updates the masks before each frame of the room's camera, and hides the pictures of the masks from it.
class MaskManager final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Disabled() override;

private:
    Engine::Ref<Engine::Camera> roomCamera;
};

} // namespace Dodi
