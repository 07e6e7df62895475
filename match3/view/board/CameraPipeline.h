#pragma once

#include "base/EnumNames.h"
#include "engine/drawing/Texture.h"
#include "engine/scene/Component.h"
#include "engine/scene/Layers.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Engine {
class Camera;
class Canvas;
class Material;
} // namespace Engine

namespace Puzzle::Match3 {

enum class RenderQuality : std::uint8_t { High, Low };
ENUM_NAMES(RenderQuality, High, Low);

/// What else than its canvases takes touches through a camera. All that there is to touch in the world is flat.
enum class PipelineCameraRaycaster : std::uint8_t { None, Raycaster, Raycaster2D };
ENUM_NAMES(PipelineCameraRaycaster, None, Raycaster, Raycaster2D);

/// A picture as large as the screen, or a whole number of times smaller, that cameras draw into. All shaders can read
/// it: the one named "Glow" as "_PipelineGlowTex".
struct PipelineTexture {
    using Format = Engine::Texture::Surface::Colors;

    std::string name;
    Format format = Format::Rgba8;
    int scale = 1;
    int depth = 24;  // bits; without them nothing hides anything
    int mipMaps = 1; // smaller copies, itself included

    void Describe(Base::Fields& f);
};

/// Draws some layers into a texture, before the main camera draws the rest. It sees what that would see.
struct PipelineCamera {
    std::string textureName;
    Engine::LayerSet culling;
    float clippingFrom = 0, clippingTo = 1000;
    bool colorClear = true;
    Base::Color color = Base::Color::Clear;
    PipelineCameraRaycaster raycaster = PipelineCameraRaycaster::None;
    std::vector<Engine::Ref<Engine::Canvas>> canvases; // that it draws

    void Describe(Base::Fields& f);
};

/// Shows a texture over the whole screen.
struct PipelineImage {
    std::string textureName;
    std::shared_ptr<Engine::Material> material;

    void Describe(Base::Fields& f);
};

struct CameraGroup {
    RenderQuality quality = RenderQuality::High;
    std::vector<PipelineCamera> cameras;
    std::vector<PipelineImage> images;

    void Describe(Base::Fields& f);
};

/// Lets parts of the level go through textures before they are seen, for effects on all of them together. It stands on
/// the object of the main camera, and is built anew whenever the size of the screen or that object's layer changes.
class CameraPipeline : public Engine::Component {
public:
    /// Weak devices have a class above 0. Cameras can be switched off by the name of their texture.
    void Setup(int performanceDevice, std::map<std::string, bool> customCameraSettings);

    void Describe(Base::Fields& f) override;

protected:
    /// The main camera draws nothing else than what the others have drawn.
    bool showsOnlyPictures = false;

    void Enabled() override { isOld = true; }
    void Disabled() override { Clear(); }
    void Update() override;

private:
    void Build();
    void Clear();
    void FollowMaster();
    std::shared_ptr<Engine::Texture> FindTexture(const std::string& name) const;
    void Add(const PipelineCamera& description);
    void Add(const PipelineImage& description, Engine::SceneObject& canvas);

    std::vector<PipelineTexture> textures;
    std::vector<CameraGroup> cameraGroups;

    RenderQuality quality = RenderQuality::High;
    std::map<std::string, bool> enabledCameras;
    bool isOld = true;
    Base::Vector2 builtFor;
    int builtOn = 0; // the layer
    std::map<std::string, std::shared_ptr<Engine::Texture>> built;
    std::vector<Engine::Ref<Engine::Camera>> cameras;
    std::vector<Engine::Ref<Engine::Canvas>> borrowedCanvases;
    Engine::Ref<Engine::SceneObject> root;
};

} // namespace Puzzle::Match3
