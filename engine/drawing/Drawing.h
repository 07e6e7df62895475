#pragma once

#include "base/Signal.h"
#include "engine/drawing/ShaderValues.h"
#include "engine/drawing/Shadows.h"

#include <deque>
#include <memory>
#include <string_view>
#include <vector>

namespace Engine {

class Camera;
class GraphicsDevice;
class Material;
class Painter;
class Renderer;
class SceneObject;
class Scenes;
class SortingGroup;
class SpriteMask;

/// Draws what the cameras see. Without a graphics device, as in most tests, nothing is drawn, and everything else
/// works.
class Drawing {
public:
    explicit Drawing(Scenes& scenes);
    ~Drawing();

    /// Raised in each frame after the layout, before anything is drawn.
    Base::Signal<> AboutToDraw;

    /// Values for all shaders, unless the material or the renderer has a value of the same name. "_Time" is always set,
    /// in seconds; it starts again after an hour.
    ShaderValues forAllShaders;

    /// Default material of renderers that use this shader; without a name, of sprites.
    const std::shared_ptr<Material>& StandardMaterial() const { return standardMaterials.front(); }
    const std::shared_ptr<Material>& StandardMaterial(std::string_view shader);

    /// Draws with this device from now on, or not at all if it is null. The device must exist until the next call.
    void SetDevice(GraphicsDevice* value) { device = value; }
    GraphicsDevice* Device() const { return device; }
    /// Quality of meshes and their shadows; see the members of GraphicsDevice.
    int antialiasing = 1;
    ShadowSettings shadows;
    /// Seconds that particles move at a time. Longer times are cut into such steps, so that the effects look smooth.
    float particleStep = 1 / 30.0f;
    /// If false, frames are not drawn.
    bool isOn = true;

    /// Returns the live cameras in the order in which they draw.
    std::vector<Camera*> Cameras();
    /// Adds everything that a camera sees to the painter, from back to front. For null, adds the canvases that are
    /// drawn over everything.
    void Paint(Painter& painter, const Camera* camera);

    /// Returns a copy of the last frame, or null if that was not drawn.
    std::shared_ptr<Texture> CopyFrame() const;

    /// Called once a frame.
    void Run();

private:
    struct Item;

    void Collect();
    void Collect(SceneObject& object, std::size_t group);
    void PaintGroup(std::size_t group, Painter& painter, const Camera* camera);

    Scenes& scenes;
    GraphicsDevice* device = nullptr;
    bool isLastFrameDrawn = false;
    std::deque<std::shared_ptr<Material>> standardMaterials; // the first one is for sprites

    // What there is to draw, in the order of the scene. These lists are made anew when the scene has changed.
    std::uint64_t collectedVersion = ~0ull;
    std::vector<std::vector<Item>> groups; // the first one holds what is in no SortingGroup
    std::vector<Camera*> cameras;
    std::vector<SpriteMask*> masks;
};

} // namespace Engine
