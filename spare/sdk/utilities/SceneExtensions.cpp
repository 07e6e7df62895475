/*
 * Changes, draws and resets scene objects, and reaches the lightmap of a material under either of
 * two texture names. The functions keep no state of their own and act directly on the object or
 * material passed in. Those for whole trees include inactive objects. GlobalReset relies on
 * SetGlobalScale, which works out a local scale from that of the parents.
 */
#include "spare/sdk/utilities/SceneExtensions.h"

#include "engine/drawing/Mesh.h"
#include "engine/drawing/Painter.h"
#include "engine/ui/RectTransform.h"

#include <cmath>
#include <limits>

namespace Modules::General::HelperClasses {

using Base::Vector3;
using Engine::SceneObject;

void SceneObjectExtension::SetSortingLayerRecursively(SceneObject& go, Engine::SortingLayer newLayer,
                                                      std::optional<int> newOrder) {
    for (auto* const drawn : go.GetAllBelow<Engine::Sorted>(Engine::Inactive::Too)) {
        drawn->SetLayer(newLayer);
        // A given order goes to everything in the tree alike, which replaces any differences
        // between its parts.
        if (newOrder) drawn->SetOrder(*newOrder);
    }
}

void SceneObjectExtension::Render(const SceneObject& go, Engine::Painter& painter, Vector3 position,
                                  Base::Quaternion rotation, Vector3 scale) {
    for (const auto* const renderer : go.GetAllBelow<Engine::MeshRenderer>(Engine::Inactive::Too)) {
        const SceneObject& object = renderer->Object();
        const Vector3 objectScale = object.Scale();
        // The offset from `go` is neither rotated nor scaled: with `go` at x = 1, a child at x = 3
        // and `position` at x = 10, the child is drawn at x = 12 for any rotation.
        const auto matrix =
            Base::Matrix::Place(position + (object.Position() - go.Position()), rotation * object.Rotation(),
                                {scale.x * objectScale.x, scale.y * objectScale.y, scale.z * objectScale.z});
        if (renderer->mesh) painter.Draw(*renderer->mesh, matrix, *renderer->SharedMaterial());
    }
}

void EngineClassesExtension::FillParent(SceneObject& object) {
    if (!object.Rectangle()) return;
    object.Rectangle()->Stretch();
    // With another scale the stretched rectangle would not have the size of its parent.
    object.SetLocalScale(Vector3::One);
}

void EngineClassesExtension::LocalReset(SceneObject& object, float z) {
    object.SetLocalPosition({0, 0, z});
    object.SetLocalRotation({});
    object.SetLocalScale(Vector3::One);
}

void EngineClassesExtension::GlobalReset(SceneObject& object, float z) {
    object.SetPosition({0, 0, z});
    object.SetRotation({});
    SetGlobalScale(object, Vector3::One);
}

void EngineClassesExtension::SetGlobalScale(SceneObject& object, Vector3 scale) {
    // With a local scale of one, the world scale read next is that of the parents alone. If that
    // is 2 and 3 is wanted, the local scale becomes 1.5.
    object.SetLocalScale(Vector3::One);
    const Vector3 parentScale = object.Scale();
    constexpr float minScale = std::numeric_limits<float>::min();
    const auto divide = [](float scale, float parent) {
        // A parent scale at or near zero is replaced by the smallest normal float. A wanted 0 then
        // gives 0 instead of NaN, and 1 gives about 8.5e37 instead of infinity.
        return scale / (std::abs(parent) < 8 * minScale ? minScale : parent);
    };
    object.SetLocalScale(
        {divide(scale.x, parentScale.x), divide(scale.y, parentScale.y), divide(scale.z, parentScale.z)});
}

namespace {

constexpr const char *LIGHTMAP_KEY = "_Lightmap", *AO_KEY = "_AO";

const char* LightmapKeyOf(const Engine::Material& mat) {
    // "_Lightmap" wins if a material has both; null means that it has neither.
    return mat.Has(LIGHTMAP_KEY) ? LIGHTMAP_KEY : mat.Has(AO_KEY) ? AO_KEY : nullptr;
}

} // namespace

// Also true for a material that has both textures, although the two functions below then use
// "_Lightmap".
bool MaterialExtension::IsAOMaterial(const Engine::Material& mat) { return mat.Has(AO_KEY); }

std::shared_ptr<Engine::Texture> MaterialExtension::GetLightmapTexture(const Engine::Material& mat) {
    const char* const key = LightmapKeyOf(mat);
    return key ? mat.GetTexture(key) : nullptr;
}

void MaterialExtension::SetLightmapTexture(Engine::Material& mat, std::shared_ptr<Engine::Texture> texture) {
    // Leaves a material with neither texture unchanged.
    if (const char* const key = LightmapKeyOf(mat)) mat.SetTexture(key, std::move(texture));
}

} // namespace Modules::General::HelperClasses
