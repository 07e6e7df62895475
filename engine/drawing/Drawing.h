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

/// Draws what the cameras see. Without a device, as in most tests, nothing is drawn and everything else goes on.
class Drawing {
public:
    explicit Drawing(Scenes& scenes);
    ~Drawing();

    /// Each frame between layout and drawing: canvases are about to be drawn.
    Base::Signal<> AboutToDraw;

    /// Read by all shaders that do not get a value of the same name from their material. "_Time" is there always, in
    /// seconds.
    ShaderValues forAllShaders;

    /// The material of this shader that renderers have before they are given one.
    const std::shared_ptr<Material>& StandardMaterial() const { return standardMaterials.front(); }
    const std::shared_ptr<Material>& StandardMaterial(std::string_view shader);

    /// Draws from now on, or no longer. The device must stay until then.
    void SetDevice(GraphicsDevice* value) { device = value; }
    GraphicsDevice* Device() const { return device; }
    /// How many samples bodies are drawn with, and their shadows: see the device.
    int antialiasing = 1;
    ShadowSettings shadows;
    /// Seconds that particles move at a time. Long frames and running ahead are cut into such steps, so that both still
    /// look smooth.
    float particleStep = 1 / 30.0f;
    /// Off, frames pass without being drawn.
    bool isOn = true;

    /// The live cameras, the first to draw first.
    std::vector<Camera*> Cameras();
    /// Lets everything that the camera sees draw itself, from back to front; without a camera, what lies over all.
    void Paint(Painter& painter, const Camera* camera);

    /// The drawing step of a frame.
    void Run();

private:
    struct Item;

    void Collect();
    void Collect(SceneObject& object, std::size_t group);
    void PaintGroup(std::size_t group, Painter& painter, const Camera* camera);

    Scenes& scenes;
    GraphicsDevice* device = nullptr;
    std::deque<std::shared_ptr<Material>> standardMaterials; // the first one is that of sprites

    // What there is to draw, in the order of the scene; collected anew when that has changed.
    std::uint64_t collectedAt = ~0ull;
    std::vector<std::vector<Item>> groups; // the first one holds what is in no other
    std::vector<Camera*> cameras;
    std::vector<SpriteMask*> masks;
};

} // namespace Engine
