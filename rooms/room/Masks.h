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

/// The shape of its picture lets art of the room be seen whose material has the shader "Masked". It is not seen itself.
class RoomMask final : public Engine::Component {
public:
    static constexpr std::string_view LayerName = "Mask", MaskShader = "Custom/Mask";

    /// Null without a picture of its own: then it masks nothing.
    Engine::Renderer* MaskRenderer() const;

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;
};

/// All masks that there are now.
class MaskMap final {
public:
    void Add(RoomMask& mask) { masks.push_back(&mask); }
    void Remove(const RoomMask& mask) { std::erase(masks, &mask); }
    /// Draws them into one picture, as they are seen from there, for the shaders of the room. Without any the room is
    /// seen as it is.
    void Draw(const Engine::View& view);
    /// All is seen as it is.
    void Clear();

private:
    std::vector<RoomMask*> masks;
    std::shared_ptr<Engine::Texture> map;
};

/// Lets the room's camera see art inside of masks, and not the masks themselves.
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
