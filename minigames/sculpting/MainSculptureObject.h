#pragma once

#include "engine/drawing/Mesh.h"
#include "engine/scene/ComponentClass.h"
#include "minigames/sculpting/SculptingAssets.h"

namespace QuonMinigames::DigIt {

/// Figure in the stone: first rough, as the chisel leaves it, then polished stage by stage.
class MainSculptureObject final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    /// Returns the vertices of the rough figure. Thread-safe.
    static std::vector<Engine::Mesh::Vertex> CornersOf(const SculptureConfigPiece& sculpture, float stoneHeight);
    void Init(const SculptureConfigPiece& sculpture, std::vector<Engine::Mesh::Vertex> corners,
              std::size_t polishingStageCount);
    void SetMaterial(const SculptureMaterialAsset& asset);
    /// Lets new paint run down the figure, even while an earlier one is still running. Returns the duration in seconds.
    float Paint(const SculptureMaterialAsset& asset, const MinigameEnvironment& environment);
    /// Replaces the decoration; -1 = none.
    void SetDecor(const std::vector<DecorAsset>& assets, int index);
    Engine::SceneObject* Decor() const { return decor.Get(); }

    using SurfacePoint = SculptureConfigPiece::SurfacePoint;
    /// Returns where a ray meets the figure. Both are in the world.
    std::optional<SurfacePoint> Hit(const Engine::Ray& ray) const;
    /// Returns where a box of this half size stops when it moves along the ray to `contact`: parts of the figure that
    /// bulge may stop it earlier.
    Base::Vector3 HitByBox(const Engine::Ray& ray, const SurfacePoint& contact, Base::Vector3 halfSize) const;
    /// Returns the point of this stage, visible from `eye`, around which most polishing is needed within `radius`; none
    /// if nothing is left. The higher a part is, the more it counts.
    std::optional<Base::Vector3> RoughestPoint(Base::Vector3 eye, float radius) const;
    /// Polishes the figure around a point, for this time.
    void Draw(const SurfacePoint& contact, const MinigameGameplaySettings& settings, float seconds);

    /// -1 = all stages are done.
    int CurrentPolishingStageIndex() const { return stage; }
    /// Returns which fraction of the stage is polished. Only Draw() updates it.
    float GetCurrentPolishingStageProgress() const { return progress; }
    /// Completes the stage, and begins the next one. The completed side shines at once, and becomes smooth within
    /// `seconds`.
    void CompleteCurrentPolishingStage(float seconds);
    /// Completes all stages at once.
    void PolishAll();

protected:
    void LateUpdate() override;

private:
    void PolishGroup(int group, float fraction);
    void StandOn(const Engine::SceneObject& support);

    /// Progress of a vertex, from 0 to 1.
    struct Work {
        float polished = 0, shine = 0;
    };
    static void UpdateVertex(const SculptureConfigPiece::Corner& corner, Work progress, Engine::Mesh::Vertex& vertex);

    const SculptureConfigPiece* sculpture = nullptr;
    std::vector<Work> work; // for each vertex
    int stageCount = 0, stage = 0;
    /// Completed stage that is still becoming smooth.
    struct Finishing {
        int stage;
        float seconds, progressTime = 0;
    };
    std::vector<Finishing> finishing;
    float progress = 0; // of the current stage
    bool isChanged = false;
    Engine::Ref<Engine::MeshRenderer> coat;       // newest paint, while one is running down
    Engine::Ref<Engine::SceneObject> decorations; // at the figure's usual place; parent of `decor`
    Engine::Ref<Engine::SceneObject> decor;
    std::optional<SculptureExemplar> exemplar; // place with this decoration; none = unchanged
};

} // namespace QuonMinigames::DigIt
