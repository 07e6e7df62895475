/*
 * Gathers what the scenes hold and turns it into pictures once a frame. Run() fills a single
 * Painter for one camera after another through Paint(), hands it to the graphics device, and then
 * applies the camera's image effects. Paint() works on lists that Collect() makes from the scene
 * tree and keeps until the version of the scenes changes: cameras, masks, and nested groups of
 * items. PaintGroup() sorts one group at a time and calls itself for the groups inside. A frame
 * may be gone through twice, first as a trial and then for real.
 */
#include "engine/drawing/Drawing.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/ImageEffect.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Painter.h"
#include "engine/drawing/Shader.h"
#include "engine/drawing/SpriteMask.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "engine/window/Screen.h"

#include <algorithm>
#include <cmath>

namespace Engine {

// An entry of a group: a renderer, or a nested group whose index in groups is then given by the
// last member. Entries with a renderer leave that index at 0, and it is not read for them.
struct Drawing::Item {
    const Sorted* sorted;
    Renderer* renderer; // null: a group
    std::size_t group;
};

// The material for sprites must be made first, as StandardMaterial() without a name returns the
// front of the list.
Drawing::Drawing(Scenes& scenes) : scenes(scenes) { StandardMaterial("Sprite"); }
Drawing::~Drawing() = default;

const std::shared_ptr<Material>& Drawing::StandardMaterial(std::string_view shader) {
    for (auto& material : standardMaterials)
        if (material->GetShader().name == shader) return material;
    // Adding to the end of a deque does not move its elements, so references returned earlier stay
    // valid.
    return standardMaterials.emplace_back(std::make_shared<Material>(shader));
}

void Drawing::Collect() {
    if (collectedVersion == scenes.Version()) return;
    collectedVersion = scenes.Version();
    cameras.clear();
    masks.clear();
    groups.clear();
    // Group 0 must exist even for an empty scene, since the roots are put there and Paint() starts
    // with it.
    groups.emplace_back();
    for (auto& scene : scenes.All())
        for (auto& root : scene->Roots()) Collect(*root, 0);
}

// Objects that were destroyed in this frame are drawn once more.
void Drawing::Collect(SceneObject& object, std::size_t group) {
    if (!object.IsActive()) return;
    const std::size_t outer = group;
    // Looks for a group before the renderers are collected, so that those of the same object
    // belong to it whatever the order of the components. Once one is found, group differs from
    // outer, and further ones on this object are ignored.
    for (auto& component : object.AllComponents()) {
        if (!component->IsEnabled()) continue;
        const ComponentClass& type = component->Class();
        if (auto* found = type.Cast<SortingGroup>(component.get()); found && group == outer) {
            // The number is taken before the new list exists. With two lists, for example, the new
            // group gets number 2, its parent receives an item that points to 2, and then
            // groups[2] is added.
            group = groups.size();
            groups[outer].push_back({found, nullptr, group});
            groups.emplace_back();
        }
    }
    for (auto& component : object.AllComponents()) {
        if (!component->IsEnabled()) continue;
        const ComponentClass& type = component->Class();
        if (auto* renderer = type.Cast<Renderer>(component.get()))
            groups[group].push_back({renderer, renderer, 0});
        else if (auto* mask = type.Cast<SpriteMask>(component.get()))
            masks.push_back(mask);
        else if (auto* camera = type.Cast<Camera>(component.get()))
            cameras.push_back(camera);
    }
    for (auto& child : object.Children()) Collect(*child, group);
}

std::vector<Camera*> Drawing::Cameras() {
    Collect();
    // Sorts a copy, so the collected list keeps the order of the scene, which also decides between
    // cameras of equal depth.
    auto sorted = cameras;
    std::stable_sort(sorted.begin(), sorted.end(),
                     [](const Camera* a, const Camera* b) { return a->depth < b->depth; });
    return sorted;
}

void Drawing::Paint(Painter& painter, const Camera* camera) {
    Collect();
    // Masks go first because they mark the stencil that later sprites are tested against. The pass
    // without a camera has none.
    if (camera)
        for (const SpriteMask* mask : masks)
            if (camera->Sees(mask->Object().Layer())) mask->Draw(painter);
    PaintGroup(0, painter, camera);
}

// A nested group takes one place among its parent's items and is painted there as a whole, so
// nothing from outside gets between its members.
void Drawing::PaintGroup(std::size_t group, Painter& painter, const Camera* camera) {
    struct Placed {
        std::uint32_t layerAndOrder;
        int queue;
        float distance;
        const Item* item;

        bool operator<(const Placed& other) const {
            if (layerAndOrder != other.layerAndOrder) return layerAndOrder < other.layerAndOrder;
            if (queue != other.queue) return queue < other.queue;
            return distance > other.distance;
        }
    };
    // Distances are measured along the view direction. The camera's position is not subtracted,
    // since that would shift all of them equally and leave their order as it is.
    const Base::Vector3 ahead = painter.view.rotation * Base::Vector3::Forward;
    std::vector<Placed> seen;
    seen.reserve(groups[group].size());
    for (const Item& item : groups[group]) {
        // A group is left out only if nothing was collected for it. One whose renderers are all
        // unseen is still sorted, but adds nothing.
        if (item.renderer ? !item.renderer->IsSeenBy(camera) : groups[item.group].empty()) continue;
        const Sorted& sorted = *item.sorted;
        // The layer fills the upper 16 bits, and the order is shifted to start at 0. Layer 0 with
        // order 32767 gives 65535, and layer 1 with order -32768 gives 65536, so the layer always
        // wins.
        const auto layerAndOrder =
            static_cast<std::uint32_t>(sorted.Layer()) << 16 | static_cast<std::uint32_t>(sorted.Order() - INT16_MIN);
        const int queue = item.renderer ? item.renderer->SharedMaterial()->queue : Material::StandardQueue;
        const Base::Vector3 point = item.renderer ? item.renderer->SortingPoint() : sorted.Object().Position();
        seen.push_back({layerAndOrder, queue, Base::Dot(ahead, point), &item});
    }
    std::stable_sort(seen.begin(), seen.end());
    for (const Placed& placed : seen) {
        if (placed.item->renderer)
            Guarded("the picture of", placed.item->sorted->Object().Name(),
                    [&] { placed.item->renderer->Draw(painter); });
        else
            PaintGroup(placed.item->group, painter, camera);
        // Keeps the mask setting of one renderer from carrying over to the next.
        painter.SetSpriteMasks(SpriteMasks::Ignored);
    }
}

static void ApplyEffects(const Camera& camera, GraphicsDevice& device) {
    const ImageEffect::Surface surface{camera.target.get(), camera.PixelRect()};
    // The copy is taken anew for each effect, so each one works on the result of the one before.
    for (ImageEffect* effect : camera.Object().GetAll<ImageEffect>())
        if (effect->IsLive() && effect->IsNeeded())
            Guarded("the effect on the picture of", camera.Object().Name(),
                    [&] { effect->Process(device.Copy(surface.texture, surface.part), surface); });
}

std::shared_ptr<Texture> Drawing::CopyFrame() const {
    const Base::Vector2 size = App().screen.Size();
    return device && isLastFrameDrawn ? device->Copy(nullptr, {0, 0, size.x, size.y}) : nullptr;
}

void Drawing::Run() {
    // Comes before the check for a device, so handlers run even if nothing is drawn.
    AboutToDraw.RaiseGuarded([] { Log::Exception("a handler of canvases that are about to be drawn"); });
    isLastFrameDrawn = device && isOn;
    if (!isLastFrameDrawn) return;
    device->antialiasing = antialiasing;
    device->shadows = shadows;
    constexpr double timeRange = 3600; // seconds; a float is too coarse for longer times
    forAllShaders.SetFloat("_Time", static_cast<float>(std::fmod(App().clock.Now(), timeRange)));
    Painter painter(ViewOf(nullptr));
    const auto drawAll = [&](bool isTrial) {
        const auto draw = [&](const Camera* camera) {
            // The painter is emptied and used again for each camera.
            painter.Reset(ViewOf(camera));
            Paint(painter, camera); // renderers may draw into textures here
            // Set only after Paint(), so that what renderers draw into textures there does not
            // count as part of the trial. The effects below do.
            device->isTrial = isTrial;
            if (camera) {
                device->Draw(painter, camera->target.get(), camera->clear, camera->background, forAllShaders);
                ApplyEffects(*camera, *device);
            } else {
                device->Draw(painter, nullptr, Clear::Nothing, {}, forAllShaders);
            }
            device->isTrial = false;
        };
        const auto all = Cameras();
        // Draws the ordinary cameras, then the canvases, then the cameras that lie over them.
        // Clear::Nothing keeps the picture under the canvases.
        for (const bool isOverCanvases : {false, true}) {
            if (isOverCanvases) draw(nullptr);
            for (const Camera* camera : all)
                if (camera->isOverCanvases == isOverCanvases) draw(camera);
        }
    };
    const Base::Vector2 size = App().screen.Size();
    if (device->BeginTrial(size)) {
        drawAll(true);
        // The real pass is left out here, but isLastFrameDrawn stays true, so CopyFrame() still
        // works.
        if (device->EndTrial()) return;
    }
    device->BeginFrame(size);
    drawAll(false);
    device->EndFrame();
}

} // namespace Engine
