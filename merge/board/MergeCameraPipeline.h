#pragma once

#include "engine/drawing/Camera.h"
#include "engine/drawing/Material.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"

#include <map>

namespace MergeGame {

enum class MergeRenderQuality : std::uint8_t { High, Low };
ENUM_NAMES(MergeRenderQuality, High, Low);

/// Lets the camera beside it show the board in parts: other cameras draw them into pictures, which may be smaller than
/// the screen on weak devices, and it lays these over each other.
class MergeCameraPipeline final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Camera>;

    /// 0 is a good device. Whether a camera draws may be said by the name of its picture.
    void Setup(int performanceDevice, std::map<std::string, bool> customCameraSettings);

    void Describe(Base::Fields& f) override { FIELDS(f, textures, cameraGroups); }

protected:
    void Created() override { Setup(0, {}); }
    void Enabled() override;
    void Update() override;
    void Disabled() override;

private:
    struct PipelineTexture {
        std::string name; // of all shaders "_Pipeline<name>Tex"
        int scale = 1;    // how much smaller than the screen
        std::shared_ptr<Engine::Texture> texture = {};
        void Describe(Base::Fields& f) { FIELDS(f, name, scale); }
    };
    struct PipelineCamera {
        std::string textureName;
        Engine::LayerSet culling = Engine::LayerSet::All;
        float clippingFrom = 0, clippingTo = 1000;
        bool colorClear = true;
        Base::Color color = Base::Color::Clear;
        std::vector<Engine::Ref<Engine::Canvas>> canvases; // that it shows, too
        Engine::Ref<Engine::Camera> camera = {};
        void Describe(Base::Fields& f);
    };
    struct PipelineImage {
        std::string textureName;
        std::shared_ptr<Engine::Material> material;
        void Describe(Base::Fields& f) { FIELDS(f, textureName, material); }
    };
    struct CameraGroup {
        MergeRenderQuality quality = MergeRenderQuality::High;
        std::vector<PipelineCamera> cameras;
        std::vector<PipelineImage> images;
        void Describe(Base::Fields& f) { FIELDS(f, quality, cameras, images); }
    };

    std::shared_ptr<Engine::Texture> Find(const std::string& textureName) const;
    void Create();
    void Clear();
    void CopyMasterProperties();
    Engine::Camera& Master() const { return *Object().Get<Engine::Camera>(); }

    std::vector<PipelineTexture> textures;
    std::vector<CameraGroup> cameraGroups;

    MergeRenderQuality quality = MergeRenderQuality::High;
    std::map<std::string, bool> customCameraSettings;
    CameraGroup* current = nullptr;
    Engine::Ref<Engine::SceneObject> camerasRoot, imagesRoot;
    Base::Vector2 screenSize; // for which it was built
};

} // namespace MergeGame
