/*
 * Declares the window that explains the stages and the screens that give the shared race windows
 * their look for the current stage. The screens hand their data to the window through Show; the
 * window keeps none of it and only updates its parts.
 */
#pragma once

#include "engine/text/Languages.h"
#include "features/races/RaceScreens.h"
#include "ui/frames/BaseFrame.h"

#include <algorithm>

namespace Engine {
class Button;
}

namespace Dodi {

class BalloonRaceFeatureConfig;
class BalloonRaceFeatureController;
class BalloonRaceSave;
class PaddingProgressBar;
class PrizeView;
class RewardListTooltip;
class SimpleWindowAnimation;
class VariantsSelector;
struct BalloonRaceStageConfig;

/// Explains the balloon race, and shows how many of its stages the player has won.
class BalloonRaceInstructionWindow final : public BaseFrame {
public:
    // Expects stages in rising order of StageNumber, because entry i is compared with completed as
    // stage i + 1.
    void Show(const std::vector<BalloonRaceStageConfig>& stages, int completed);

    // The function holds a pointer to the window, so it may be called only while the window
    // exists.
    std::function<void()> OnCloseRequestedByBackButton() override {
        return [this] { Close(); };
    }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnShow() override;

private:
    void Close();

    Engine::Ref<SimpleWindowAnimation> appearance;
    Engine::Ref<Engine::Button> clickArea;
    Engine::Ref<PaddingProgressBar> progressBar;
    std::vector<Engine::Ref<Engine::SceneObject>> marks;
    // Entry i belongs to entry i of the stages given to Show; stages beyond the last chest are not
    // shown.
    std::vector<Engine::Ref<PrizeView>> chests;
    Engine::Ref<VariantsSelector> shipIconVariant;
    Engine::Ref<RewardListTooltip> tooltip;
    Base::Connection click;
};

/// Windows and button of the balloon race. Each stage has a colour and a location of its own.
class BalloonRaceScreens final : public RaceScreens {
public:
    BalloonRaceScreens(MainManager& game, BalloonRaceFeatureController& balloons, EventButton& button,
                       const BalloonRaceFeatureConfig& config, BalloonRaceSave& save);

    // Counts from 0 and has no upper limit: stage 5 gives 4. Code that has only three looks must
    // limit the value itself, as AddStageNumber and RunningTerm do.
    int Variant() const override;
    std::string IconAddress() const override;
    std::string StepIconAddress() const override;

private:
    std::string StartText(int previousPlace) const override;
    std::string RaceTitle(const RaceRecord* race) const override;
    // Ignores the place, since a race has just one winner.
    std::string PlaceText(int) const override { return Engine::Translate("balloon-race.first"); }
    // Yields "running1" to "running3"; stages above the third share the last one.
    std::string RunningTerm() const override { return "running" + std::to_string(std::clamp(Variant(), 0, 2) + 1); }
    void ShowInfoWindow(std::function<void()> done) override;
    bool TakeFirstInfo() override;
    std::string AddStageNumber(std::string address) const;

    BalloonRaceFeatureController& balloons;
    const BalloonRaceFeatureConfig& config;
    BalloonRaceSave& save;
};

} // namespace Dodi
