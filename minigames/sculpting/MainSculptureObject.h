#pragma once

#include "engine/drawing/Mesh.h"
#include "engine/scene/ComponentClass.h"
#include "minigames/sculpting/SculptingAssets.h"

namespace QuonMinigames::DigIt {

/// The figure in the stone: first as the chisel leaves it, all even cuts, then polished, stage by stage.
class MainSculptureObject final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    /// How it looks when the stone has gone. From any thread.
    static std::vector<Engine::Mesh::Corner> CornersOf(const SculptureConfigPiece& sculpture, float stoneHeight);
    void Init(const SculptureConfigPiece& sculpture, std::vector<Engine::Mesh::Corner> corners,
              std::size_t polishingStageCount);
    void SetMaterial(const SculptureMaterialAsset& asset);
    /// Lets new paint run down it, also over one that is still on its way. Answers the seconds.
    float Paint(const SculptureMaterialAsset& asset, const MinigameEnvironment& environment);
    /// -1: nothing.
    void SetDecor(const std::vector<DecorAsset>& assets, int index);
    Engine::SceneObject* Decor() const { return decor.Get(); }

    /// Where a ray in the world meets it, in the world.
    using Place = SculptureConfigPiece::Place;
    std::optional<Place> Hit(const Engine::Ray& ray) const;
    /// How near to the eye a box of this half size stays when it is led along that ray to where it meets the figure.
    Base::Vector3 HitByBox(const Engine::Ray& ray, const Place& place, Base::Vector3 halfSize) const;
    /// Where the most is left to polish of what an eye sees of this stage, within a radius; none: nothing.
    std::optional<Base::Vector3> RoughPlace(Base::Vector3 eye, float radius) const;
    /// Polishes for so many seconds around such a place.
    void Draw(const Place& place, const MinigameGameplaySettings& settings, float seconds);

    /// -1 when all are done.
    int CurrentPolishingStageIndex() const { return stage; }
    /// The share of the stage that is polished, since the brush was there.
    float GetCurrentPolishingStageProgress() const { return progress; }
    /// All of it shines, and gets smooth in so many seconds, while the next stage begins.
    void CompleteCurrentPolishingStage(float seconds);
    /// As if all was done.
    void PolishAll();

protected:
    void LateUpdate() override;

private:
    void PaintWholeGroup(int group, float share);
    void StandOn(const Engine::SceneObject& support);

    /// How far a corner is.
    struct Work {
        float polished = 0, shine = 0;
    };
    static void Show(const SculptureConfigPiece::Corner& corner, Work done, Engine::Mesh::Corner& shown);

    const SculptureConfigPiece* sculpture = nullptr;
    std::vector<Work> work; // by corner
    int stageCount = 0, stage = 0;
    /// How far a stage gets smooth by itself, when the player has done enough of it.
    struct Finishing {
        int stage;
        float seconds, progressTime = 0;
    };
    std::vector<Finishing> finishing;
    float progress = 0; // of the stage
    bool isChanged = false;
    Engine::Ref<Engine::MeshRenderer> coat; // the last paint, while any is on its way
    Engine::Ref<Engine::SceneObject> home;  // where it usually stands, and its decorations with it
    Engine::Ref<Engine::SceneObject> decor;
    std::optional<SculptureExemplar> exemplar; // how it stands with that; none: as it stood before
};

} // namespace QuonMinigames::DigIt
