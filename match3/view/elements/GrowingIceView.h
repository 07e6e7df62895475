#pragma once

#include "base/Random.h"
#include "match3/rules/blockers/GrowingIce.h"
#include "match3/view/board/AreaRandomizer.h"
#include "match3/view/board/BoardComponentView.h"

#include <map>

namespace Engine {
class Sprite;
}

namespace Puzzle::Match3 {

class TilemapController;

/// Shows all growing ice of the board as one surface with bubbles. A picture as large as the board is visible through
/// it.
class GrowingIceView final : public BoardComponentView<IGrowingIceBoardComponent> {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;

private:
    void RunLater(const std::string& name, CellPosition cell, int delay, std::function<void()> action);
    void Show(CellPosition cell);
    void Hide(CellPosition cell);
    void StretchBackground() const;
    void SpawnBubbles(CellPosition cell);
    void RemoveBubbles(CellPosition cell);
    /// Plays the sound, the vibration and the effect of a moment.
    void Play(std::string_view moment, const Engine::Ref<Engine::SceneObject>& effect, CellPosition cell);
    void OnTapped(CellPosition cell);

    // --- fields of the template
    Engine::Ref<TilemapController> border, mask; // `mask` has a material with the shader "PictureBehind"
    std::shared_ptr<Engine::Sprite> background;
    Engine::Ref<Engine::SceneObject> addedFx, removedFx, tapFx, bubble;
    AreaRandomizerSettings bubbleSpawnSettings;
    int showIceCellDelayMs = 0, addIceVfxDelayMs = 0, hideIceCellDelayMs = 0, removeIceVfxDelayMs = 0;

    std::map<std::pair<int, int>, std::vector<Engine::Ref<Engine::SceneObject>>> bubbles;
    std::vector<AreaRandomizer::AreaRandomizerData> scattered;
    Base::Random random{static_cast<std::uint64_t>(Id())};
};

} // namespace Puzzle::Match3
