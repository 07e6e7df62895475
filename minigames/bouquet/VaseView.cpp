/*
 * Builds a vase as a finished pot from its contour, and tells how high a bouquet is bound in it.
 */
#include "minigames/bouquet/VaseView.h"

#include "engine/scene/SceneObject.h"
#include "minigames/pottery/Pot.h"

namespace QuonMinigames::Florist {

Engine::SceneObject& ShowVase(Engine::SceneObject& parent, const VaseAsset& vase) {
    // Created at the first call and shared by all vases.
    static const Potter::MinigameGameplaySettings smooth = [] {
        Potter::MinigameGameplaySettings settings;
        settings.potStartingUnevenness = 0;
        return settings;
    }();
    Potter::TurningObjectParameters shape(smooth, vase.contour.height);
    // The contour is sampled at as many rows as the pot has. The shape must be complete here,
    // since Init() takes it over.
    shape.Reset(1, vase.contour.Rows(shape.Rows()), vase.contour.height, 0);
    auto& pot = parent.AddChild(vase.id).Add<Potter::Pot>();
    pot.Init(smooth, Potter::MeshType::Classic, std::move(shape));
    pot.SetMaterial(vase.surface);
    pot.Object().SetLayerOfTree(parent.Layer());
    return pot.Object();
}

// A vase 0.5 high with a depth of 0.2 gives 0.3.
float HeightIn(const VaseAsset& vase) { return vase.contour.height - vase.depth; }

} // namespace QuonMinigames::Florist
