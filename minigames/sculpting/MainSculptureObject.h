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
    static std::vector<Engine::Mesh::Corner> CornersOf(const SculptureConfigPiece& sculpture, float stoneHeight);
    void Init(const SculptureConfigPiece& sculpture, std::vector<Engine::Mesh::Corner> corners,
              std::size_t polishingStageCount);
    void SetMaterial(const SculptureMaterialAsset& asset);
    /// Lets new paint run down the figure, even while an earlier one is still running. Returns the duration in seconds.
    float Paint(const SculptureMaterialAsset& asset, const MinigameEnvironment& environment);
    /// Replaces the decoration; -1 = none.
    void SetDecor(const std::vector<DecorAsset>& assets, int index);
    Engine::SceneObject* Decor() const { return decor.Get(); }

    /// Hit() returns where a ray meets the figure. Both are in the world.
    using Place = SculptureConfigPiece::Place;
    std::optional<Place> Hit(const Engine::Ray& ray) const;
    /// Returns where a box of this half size stops on its way along the ray to `place`, because parts of the figure may
    /// bulge.
    Base::Vector3 HitByBox(const Engine::Ray& ray, const Place& place, Base::Vector3 halfSize) const;
    /// Returns the place of this stage, visible from `eye`, that needs most polishing within `radius`; none if nothing
    /// is left.
    std::optional<Base::Vector3> RoughPlace(Base::Vector3 eye, float radius) const;
    /// Polishes the figure around a place, for this time.
    void Draw(const Place& place, const MinigameGameplaySettings& settings, float seconds);

    /// -1 = all stages are done.
    int CurrentPolishingStageIndex() const { return stage; }
    /// Returns the share of the stage that is polished. Only Draw() updates it.
    float GetCurrentPolishingStageProgress() const { return progress; }
    /// Completes the stage, and begins the next one. The completed side shines at once, and becomes smooth within
    /// `seconds`.
    void CompleteCurrentPolishingStage(float seconds);
    /// Completes all stages at once.
    void PolishAll();

protected:
    void LateUpdate() override;

private:
    void PaintWholeGroup(int group, float share);
    void StandOn(const Engine::SceneObject& support);

    /// Progress of a vertex, from 0 to 1.
    struct Work {
        float polished = 0, shine = 0;
    };
    static void Show(const SculptureConfigPiece::Corner& corner, Work done, Engine::Mesh::Corner& shown);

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
    Engine::Ref<Engine::MeshRenderer> coat; // newest paint, while one is running down
    Engine::Ref<Engine::SceneObject> home;  // usual place; parent of the decorations
    Engine::Ref<Engine::SceneObject> decor;
    std::optional<SculptureExemplar> exemplar; // place with this decoration; none = unchanged
};

} // namespace QuonMinigames::DigIt
