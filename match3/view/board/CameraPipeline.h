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

/// Whether objects of the world take touches through a camera, besides its canvases. Both raycasters are the same,
/// because all colliders are flat.
enum class PipelineCameraRaycaster : std::uint8_t { None, Raycaster, Raycaster2D };
ENUM_NAMES(PipelineCameraRaycaster, None, Raycaster, Raycaster2D);

/// Texture into which cameras draw. Its size is that of the screen, divided by `scale`. All shaders can read it: a
/// texture with the name "Glow" is "_PipelineGlowTex".
struct PipelineTexture {
    using Format = Engine::Texture::Surface::Colors;

    std::string name;
    Format format = Format::Rgba8;
    int scale = 1;
    int depth = 24;  // bits of the depth buffer; below 16 there is none
    int mipMaps = 1; // number of levels, including the texture itself

    void Describe(Base::Fields& f);
};

/// Camera that draws some layers into a texture before the main camera draws the rest. It has the same field of view as
/// the main camera.
struct PipelineCamera {
    std::string textureName;
    Engine::LayerSet culling;
    float clippingFrom = 0, clippingTo = 1000;
    bool colorClear = true;
    Base::Color color = Base::Color::Clear;
    PipelineCameraRaycaster raycaster = PipelineCameraRaycaster::None;
    std::vector<Engine::Ref<Engine::Canvas>> canvases; // drawn by this camera

    void Describe(Base::Fields& f);
};

/// Image over the whole screen that shows a texture.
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

/// Draws parts of the level into textures first, so that shaders can apply effects to them as a whole. Belongs on the
/// object of the main camera. The pipeline is built anew when the size of the screen or the layer of that object
/// changes.
class CameraPipeline : public Engine::Component {
public:
    /// `performanceDevice` is 0 for strong devices. `customCameraSettings` enables or disables cameras by the name of
    /// their texture.
    void Setup(int performanceDevice, std::map<std::string, bool> customCameraSettings);

    void Describe(Base::Fields& f) override;

protected:
    /// If true, the main camera draws only the images of the pipeline.
    bool showsOnlyImages = false;

    void Enabled() override { needsBuild = true; }
    void Disabled() override { Clear(); }
    void Update() override;

private:
    void Build();
    void Clear();
    void FollowMainCamera();
    std::shared_ptr<Engine::Texture> FindTexture(const std::string& name) const;
    void Add(const PipelineCamera& description);
    void Add(const PipelineImage& description, Engine::SceneObject& canvas);

    std::vector<PipelineTexture> textures;
    std::vector<CameraGroup> cameraGroups;

    RenderQuality quality = RenderQuality::High;
    std::map<std::string, bool> enabledCameras;
    bool needsBuild = true;
    /// Size of the screen and layer of this object when the pipeline was built.
    Base::Vector2 builtScreenSize;
    int builtLayer = 0;
    std::map<std::string, std::shared_ptr<Engine::Texture>> builtTextures;
    std::vector<Engine::Ref<Engine::Camera>> cameras;
    std::vector<Engine::Ref<Engine::Canvas>> borrowedCanvases;
    Engine::Ref<Engine::SceneObject> root;
};

} // namespace Puzzle::Match3
