/*
 * Renders the board through several cameras into textures, and lays these over each other as
 * full-screen images that the master camera shows. Update compares the screen size with the last
 * one and, on a difference, has Clear remove everything and Create build it again; then it copies
 * the lens of the master camera in each call. Resetting the stored size is therefore the way to
 * request a rebuild. Textures are found by name, so cameras, images and custom settings depend on
 * the names being equal.
 */
#include "merge/board/MergeCameraPipeline.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Texture.h"
#include "engine/ui/Image.h"
#include "engine/window/Screen.h"

#include <algorithm>

namespace MergeGame {

void MergeCameraPipeline::PipelineCamera::Describe(Base::Fields& f) {
    FIELDS(f, textureName, culling, clippingFrom, clippingTo, colorClear, color, canvases);
}

void MergeCameraPipeline::Setup(int performanceDevice, std::map<std::string, bool> newSettings) {
    // Any value but 0 selects the low quality.
    quality = performanceDevice ? MergeRenderQuality::Low : MergeRenderQuality::High;
    customCameraSettings = std::move(newSettings);
    screenSize = {}; // it is built anew
}

void MergeCameraPipeline::Enabled() { Update(); }

void MergeCameraPipeline::Update() {
    // The exchange stores the new size before the comparison, so a failed Create is not repeated
    // until the size changes or is reset.
    if (const Base::Vector2 now = Engine::App().screen.Size(); std::exchange(screenSize, now) != now) {
        Clear();
        Create();
    }
    CopyMasterProperties();
}

void MergeCameraPipeline::Disabled() {
    Clear();
    // Create has limited the master camera to the layer of the images; without this, it would not
    // draw the board again.
    Master().layers = Engine::LayerSet::All;
    screenSize = {};
}

std::shared_ptr<Engine::Texture> MergeCameraPipeline::Find(const std::string& textureName) const {
    const auto found = std::ranges::find(textures, textureName, &PipelineTexture::name);
    if (found != textures.end()) return found->texture;
    Engine::Log::Warning("There is no picture '" + textureName + "' for the cameras of the board");
    return nullptr;
}

void MergeCameraPipeline::Create() {
    const auto [width, height] = screenSize;
    for (std::size_t i = 0; i < textures.size(); ++i) {
        PipelineTexture& one = textures[i];
        // Divides the screen size: a width of 1080 with a scale of 4 gives 270 pixels. Scales
        // below 1 count as 1, and no side gets shorter than 1 pixel.
        const float scale = static_cast<float>(std::clamp(one.scale, 1, 32));
        // Must come before the cameras and images are built, as they look up textures by this
        // name.
        if (one.name.empty()) one.name = "RT" + std::to_string(i);
        one.texture = std::make_shared<Engine::Texture>(std::max(static_cast<int>(width / scale), 1),
                                                        std::max(static_cast<int>(height / scale), 1),
                                                        Engine::Texture::Format::Target);
        Engine::App().drawing.forAllShaders.SetTexture("_Pipeline" + one.name + "Tex", one.texture);
    }
    const auto group = std::ranges::find(cameraGroups, quality, &CameraGroup::quality);
    if (group == cameraGroups.end()) return Engine::Log::Error("Pipeline group not found!");
    current = &*group;

    const int layer = Engine::LayerForPictures(Object().Layer());
    Master().layers = 1u << layer;
    camerasRoot = &Object().AddChild("Cameras");
    for (std::size_t i = 0; i < current->cameras.size(); ++i) {
        PipelineCamera& one = current->cameras[i];
        one.camera =
            &camerasRoot->AddChild(Base::Format("Camera_{0} ({1})", i + 1, one.textureName)).Add<Engine::Camera>();
        one.camera->target = Find(one.textureName);
        // Leaves out the layer of the images, or a camera would draw the finished pictures into
        // its own target.
        one.camera->layers = one.culling & ~(1u << layer);
        one.camera->near = std::min(one.clippingFrom, one.clippingTo);
        one.camera->far = std::max(one.clippingFrom, one.clippingTo);
        one.camera->clear = one.colorClear ? Engine::Clear::Color : Engine::Clear::Nothing;
        one.camera->background = one.color;
        for (auto& canvas : one.canvases)
            if (canvas) canvas->SetCamera(one.camera.Get());
        const auto custom = customCameraSettings.find(one.textureName);
        if (custom != customCameraSettings.end()) one.camera->SetEnabled(custom->second);
    }

    constexpr float little = 0.1f;
    imagesRoot = &Object().AddChild("Canvas");
    // Slightly behind the near plane, so that the images are not clipped.
    imagesRoot->Add<Engine::Canvas>().SetCamera(&Master(), Master().near + little);
    for (const PipelineImage& one : current->images) {
        auto& image =
            imagesRoot->AddChild("RawImage_" + std::to_string(imagesRoot->ChildCount())).Add<Engine::TextureImage>();
        image.Object().Rectangle()->Stretch();
        image.SetTexture(Find(one.textureName));
        if (one.material) image.SetMaterial(one.material);
        image.takesTouches = false;
    }
    // Comes last to include all images added above.
    imagesRoot->SetLayerOfTree(layer);
}

void MergeCameraPipeline::CopyMasterProperties() {
    if (!current) return;
    // They draw before it, in their order.
    float depth = Master().depth - static_cast<float>(current->cameras.size());
    for (PipelineCamera& one : current->cameras) {
        if (!one.camera) continue;
        one.camera->depth = depth++;
        one.camera->orthographic = Master().orthographic;
        one.camera->orthographicSize = Master().orthographicSize;
        one.camera->fieldOfView = Master().fieldOfView;
    }
}

void MergeCameraPipeline::Clear() {
    // Uses the group that was built, as Setup may have changed the quality since. Canvases go back
    // to the master camera before their cameras are destroyed.
    if (current)
        for (PipelineCamera& one : current->cameras)
            for (auto& canvas : one.canvases)
                if (canvas) canvas->SetCamera(&Master());
    for (auto* root : {&camerasRoot, &imagesRoot}) {
        if (*root) (*root)->Destroy();
        *root = nullptr;
    }
    for (PipelineTexture& one : textures) one.texture = nullptr;
    current = nullptr;
}

} // namespace MergeGame
