/*
 * Builds extra cameras that draw into textures, and images that show these textures through the
 * main camera. Setup() and changes of the screen or layer only lead to a rebuild in the next
 * Update(), which clears the old pipeline first. Build() creates the textures before the cameras
 * and images that look them up by name. After that, each update copies the view of the main camera
 * to the others. Canvases that are handed to a pipeline camera are borrowed, and Clear() gives
 * them back to the main camera.
 */
#include "match3/view/board/CameraPipeline.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Material.h"
#include "engine/input/ScreenPoint.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Build.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/window/Screen.h"

#include <algorithm>

namespace Puzzle::Match3 {

void PipelineTexture::Describe(Base::Fields& f) { FIELDS(f, name, format, scale, depth, mipMaps); }

void PipelineCamera::Describe(Base::Fields& f) {
    FIELDS(f, textureName, culling, clippingFrom, clippingTo, colorClear, color, raycaster, canvases);
}

void PipelineImage::Describe(Base::Fields& f) { FIELDS(f, textureName, material); }

void CameraGroup::Describe(Base::Fields& f) { FIELDS(f, quality, cameras, images); }

void CameraPipeline::Describe(Base::Fields& f) { FIELDS(f, textures, cameraGroups); }

void CameraPipeline::Setup(int performanceDevice, std::map<std::string, bool> customCameraSettings) {
    // Any value except 0 selects the low quality.
    quality = performanceDevice ? RenderQuality::Low : RenderQuality::High;
    enabledCameras = std::move(customCameraSettings);
    needsBuild = true;
}

void CameraPipeline::Update() {
    if (needsBuild || builtScreenSize != Engine::App().screen.Size() || builtLayer != Object().Layer()) {
        Clear();
        Build();
    }
    // Comes after the build, so that new cameras have the right view and order in the same update.
    FollowMainCamera();
}

void CameraPipeline::Build() {
    // This and the two values below are set before anything can return early. Otherwise a missing
    // group would cause a rebuild, and an error in the log, on every update.
    needsBuild = false;
    builtScreenSize = Engine::App().screen.Size();
    builtLayer = Object().Layer();
    for (const PipelineTexture& texture : textures) {
        // Textures without a name are called after the number of those built before: the first one
        // in the list is "RT0", which shaders read as "_PipelineRT0Tex". Names have to be unique,
        // because emplace() keeps the first texture of a name while shaders get the last.
        const std::string name = texture.name.empty() ? "RT" + std::to_string(builtTextures.size()) : texture.name;
        const int scale = std::clamp(texture.scale, 1, 32);
        // Fractions are dropped: 1125 pixels at scale 2 give 562. The minimum of 1 keeps the
        // texture from being empty on a tiny screen.
        const auto side = [&](float pixels) { return std::max(Base::Truncate<int>(pixels) / scale, 1); };
        const auto target = std::make_shared<Engine::Texture>(side(builtScreenSize.x), side(builtScreenSize.y),
                                                              Engine::Texture::Format::Target);
        // The depth is rounded down to a supported number of bits, so 20 becomes 16 and 32 becomes
        // 24.
        target->surface = {texture.format,
                           texture.depth < 16   ? 0
                           : texture.depth < 24 ? 16
                                                : 24,
                           std::max(texture.mipMaps, 1)};
        builtTextures.emplace(name, target);
        Engine::App().drawing.forAllShaders.SetTexture("_Pipeline" + name + "Tex", target);
    }
    const auto group = std::ranges::find(cameraGroups, quality, &CameraGroup::quality);
    if (group == cameraGroups.end()) {
        if (!textures.empty()) Engine::Log::Error("Pipeline group not found!");
        return;
    }
    Object().SetLayer(Engine::LayerForPictures(Object().Layer()));
    // Stored again because the line above may have changed the layer. With the old value, Update()
    // would take that for a change from outside and rebuild each time.
    builtLayer = Object().Layer();
    auto& visibleLayers = Object().Get<Engine::Camera>()->layers;
    if (showsOnlyImages) visibleLayers = 0;
    // The main camera has to see the layer of the images, even if all others were just removed.
    // This must precede the cameras, whose own layers depend on it.
    visibleLayers |= 1u << Object().Layer();
    root = &Object().AddChild("Pipeline");
    // The order of the descriptions is the order of drawing, see FollowMainCamera().
    for (const PipelineCamera& camera : group->cameras) Add(camera);
    if (group->images.empty()) return;
    auto* mainCamera = Object().Get<Engine::Camera>();
    auto& canvas = root->AddChild("Canvas").Add<Engine::Canvas>();
    // Slightly beyond the near plane, so that the images aren't clipped.
    canvas.SetCamera(mainCamera, mainCamera->near + 0.1f);
    for (const PipelineImage& image : group->images) Add(image, canvas.Object());
    // Done after the images are added, so that they get the layer too.
    canvas.Object().SetLayerOfTree(Object().Layer());
}

void CameraPipeline::Add(const PipelineCamera& description) {
    const auto& mainCamera = *Object().Get<Engine::Camera>();
    auto& camera = root->AddChild("Camera (" + description.textureName + ")").Add<Engine::Camera>();
    camera.target = FindTexture(description.textureName);
    // Leaves out what the main camera draws itself. If it draws layers 1 and 2, a culling of
    // layers 2 and 3 leaves only layer 3.
    camera.layers = description.culling & ~mainCamera.layers;
    camera.near = std::min(description.clippingFrom, description.clippingTo);
    camera.far = description.clippingTo;
    camera.clear = description.colorClear ? Engine::Clear::Color : Engine::Clear::Nothing;
    camera.background = description.color;
    camera.Object().Add<Engine::TouchedThroughPicture>().colliders =
        description.raycaster != PipelineCameraRaycaster::None;
    const auto setting = enabledCameras.find(description.textureName);
    // Cameras that the settings don't mention are enabled.
    camera.SetEnabled(setting == enabledCameras.end() || setting->second);
    for (const auto& canvas : description.canvases) {
        if (!canvas) continue;
        canvas->SetCamera(&camera);
        // Remembered so that Clear() can return the canvas before this camera is destroyed.
        borrowedCanvases.push_back(canvas);
    }
    cameras.push_back(&camera);
}

void CameraPipeline::Add(const PipelineImage& description, Engine::SceneObject& canvas) {
    auto& image = Engine::AddChild<Engine::TextureImage>(canvas, "Image", {});
    image.Object().Rectangle()->Stretch();
    image.SetTexture(FindTexture(description.textureName));
    if (description.material) image.SetMaterial(description.material);
    // The image covers the whole screen and would otherwise catch touches meant for what lies
    // behind it.
    image.takesTouches = false;
}

std::shared_ptr<Engine::Texture> CameraPipeline::FindTexture(const std::string& name) const {
    const auto found = builtTextures.find(name);
    if (found != builtTextures.end()) return found->second;
    // A wrong name doesn't stop the build: the camera or image gets null as its texture.
    Engine::Log::Warning("RenderTexture '" + name + "' isn't defined");
    return nullptr;
}

void CameraPipeline::FollowMainCamera() {
    const auto& mainCamera = *Object().Get<Engine::Camera>();
    const int count = static_cast<int>(cameras.size());
    for (int i = 0; i < count; ++i) {
        Engine::Camera& camera = *cameras[static_cast<std::size_t>(i)];
        // Three cameras get the depth of the main camera minus 3, 2 and 1, so all of them draw
        // before it, in the order of the list. Their position isn't copied, because they are
        // descendants of the main camera's object.
        camera.depth = mainCamera.depth + static_cast<float>(i - count);
        camera.orthographic = mainCamera.orthographic;
        camera.orthographicSize = mainCamera.orthographicSize;
        camera.fieldOfView = mainCamera.fieldOfView;
    }
}

void CameraPipeline::Clear() {
    auto* mainCamera = Object().Get<Engine::Camera>(); // null if it was removed first
    // Canvases go back before the root is destroyed, since its cameras go with it. The list is
    // emptied at once, so a repeated Clear() doesn't touch them again.
    for (const auto& canvas : std::exchange(borrowedCanvases, {}))
        if (canvas) canvas->SetCamera(mainCamera);
    // Undoes the restriction from Build(). The camera gets all layers, as its earlier set isn't
    // stored.
    if (showsOnlyImages && mainCamera) mainCamera->layers = Engine::LayerSet::All;
    if (root) root->Destroy();
    cameras.clear();
    builtTextures.clear();
}

} // namespace Puzzle::Match3
