/*
 * Adapts the shared race screens to the balloon race and fills the window that explains its
 * stages. Variant() turns the stage of the current record, or of the next one if no race is open,
 * into an index from 0, and the picture addresses are built from it. ShowInfoWindow hands the
 * sorted stages and the last completed stage number to the instruction window, which derives its
 * bar, marks and chests from them. That window ignores attempts to close it until its opening
 * animation is through.
 */
#include "features/balloonrace/BalloonRaceScreens.h"

#include "base/Text.h"
#include "engine/text/Languages.h"
#include "engine/ui/Button.h"
#include "features/balloonrace/BalloonRace.h"
#include "features/common/PrizeView.h"
#include "meta/MainManager.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/Appearing.h"
#include "ui/widgets/Tooltips.h"
#include "ui/widgets/Widgets.h"

#include <algorithm>

namespace Dodi {

// Used both in the options for the base class and in ShowInfoWindow, so that the two name the same
// window.
static constexpr const char* InfoName = "BalloonRaceInstructionWindow";

// Created inside the controller's constructor. The controller, config and save are kept as
// references and must outlive the screens.
BalloonRaceScreens::BalloonRaceScreens(MainManager& game, BalloonRaceFeatureController& balloons, EventButton& button,
                                       const BalloonRaceFeatureConfig& config, BalloonRaceSave& save)
    : RaceScreens(game, balloons, button, config.Rules.BriefingConfig,
                  {.startWindow = "BalloonRaceStartWindow",
                   .raceScreen = "BalloonRaceLeaderboardWindow",
                   .endWindow = "BalloonRaceEndWindow",
                   .infoWindow = InfoName,
                   .icon = "features/balloonrace/BalloonRace",
                   .stepIcon = "features/balloonrace/Balloon",
                   .rewardsWindow = "BalloonRaceRewardWindow",
                   .texts = "balloon-race",
                   .logPrefix = "[BalloonRace] ",
                   .emptyIdMessage = "[BalloonRace] Id is empty",
                   .missingPanelMessage = "[BR] briefingPanel is NULL",
                   .panel = "features/balloonrace/Panel",
                   .startsBeforeAvatar = true,
                   .invitesOffline = true,
                   .showsTimeOverToWinners = true,
                   .marksOnlyResult = true,
                   .asksToClaim = false,
                   .keepsPlaceAfterEnd = true,
                   .showsPlaceAfterFlight = true,
                   .showsLastFirst = true}),
      balloons(balloons), config(config), save(save) {}

// std::exchange sets the flag and returns its old value, so only the first call yields true. The
// flag is part of the save and thus holds after a restart as well.
bool BalloonRaceScreens::TakeFirstInfo() {
    if (std::exchange(save.LeaderboardWindowShown, true)) return false;
    balloons.MarkForSaving();
    return true;
}

// --- look of a stage

int BalloonRaceScreens::Variant() const { return balloons.ConfigOf(balloons.CurrentRecord()).StageNumber - 1; }
std::string BalloonRaceScreens::IconAddress() const { return AddStageNumber(RaceScreens::IconAddress()); }
std::string BalloonRaceScreens::StepIconAddress() const { return AddStageNumber(RaceScreens::StepIconAddress()); }

// The general text is for the first race of an event only. After a lost first race the key is
// "balloon-race.stage1.start", after a won one "balloon-race.stage2.start".
std::string BalloonRaceScreens::StartText(int) const {
    return balloons.Stages().empty()
               ? Engine::Translate("balloon-race.start")
               : Engine::Translate(Base::Format("balloon-race.stage{0}.start", balloons.GetNextStageNumber()));
}

// A null race gives the title of the next stage, as ConfigOf defines it.
std::string BalloonRaceScreens::RaceTitle(const RaceRecord* race) const {
    const auto& stage = balloons.ConfigOf(race);
    return stage.LocalizedStageName() + ": " + stage.LocalizedLocationName();
}

/// Adds the number of the stage to the name of a picture. There are pictures for three stages.
std::string BalloonRaceScreens::AddStageNumber(std::string address) const {
    // Variant 0 keeps the plain address, variant 1 appends "2", and variant 2 or higher appends
    // "3".
    const int variant = std::clamp(Variant(), 0, 2);
    return variant == 0 ? address : address + std::to_string(variant + 1);
}

void BalloonRaceScreens::ShowInfoWindow(std::function<void()> done) {
    const auto fill = [this](BalloonRaceInstructionWindow* window) {
        if (!window) return;
        // Sorts a copy, since the config is shared and const. The window takes the position in the
        // list for the stage, so the order matters.
        std::vector<BalloonRaceStageConfig> stages = config.StageConfigs;
        std::ranges::sort(stages, {}, &BalloonRaceStageConfig::StageNumber);
        // The window uses this stage number as a count of completed stages, which fits stages
        // numbered from 1 without gaps.
        window->Show(stages, balloons.LastCompletedStageNumber());
    };
    game.ui.Popups->Show<BalloonRaceInstructionWindow>(InfoName, ShowingQueueType::ReplaceServed, fill,
                                                       std::move(done));
}

// --- BalloonRaceInstructionWindow

void BalloonRaceInstructionWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, clickArea, progressBar, marks, chests, shipIconVariant, tooltip, appearance);
}

void BalloonRaceInstructionWindow::OnInitialize() {
    click = clickArea->Clicked.Subscribe([this] { Close(); });
}

/// Lets the parts of the window appear one after the other. A touch closes it only after that.
void BalloonRaceInstructionWindow::OnShow() {
    clickArea->SetInteractable(false);
    Engine::CallAfter(appearance->Play(), *this, [this] { clickArea->SetInteractable(true); });
}

void BalloonRaceInstructionWindow::Close() {
    // The back button also ends up here, without going through the click area, so the state of the
    // area has to be checked again to hold it off during the animation.
    if (clickArea->IsInteractable()) Ui().HideActiveFrame(*this);
}

void BalloonRaceInstructionWindow::Show(const std::vector<BalloonRaceStageConfig>& stages, int completed) {
    // Two of three stages fill the bar to about 0.67. The lower limit of 1 avoids a division by
    // zero when there are no stages.
    progressBar->SetValue(static_cast<float>(completed) / static_cast<float>(std::max<std::size_t>(stages.size(), 1)));
    // Zero and one completed stages both show the first variant; three show the third, if there
    // are that many. The selector needs at least one variant, because clamp expects ordered
    // limits.
    shipIconVariant->SelectVariant(std::clamp(completed - 1, 0, shipIconVariant->VariantsAmount() - 1));
    // Mark 0 stands for the first stage: with two completed, marks 0 and 1 are on.
    for (std::size_t i = 0; i < marks.size(); ++i) marks[i]->SetActive(completed > static_cast<int>(i));
    for (std::size_t i = 0; i < chests.size(); ++i) {
        // The window may hold more chests than there are stages; the surplus ones are hidden.
        if (i >= stages.size()) {
            chests[i]->Hide();
            continue;
        }
        // A copy, so that the ending added for a completed stage does not get into the list. An
        // empty view id stays empty, as the ending alone would name no view of this pack.
        FeatureRewardPackConfig pack = stages[i].WinnerRewards;
        if (completed > static_cast<int>(i) && !pack.PackRewardViewId.empty()) pack.PackRewardViewId += "Open";
        chests[i]->Show(pack, tooltip.Get());
    }
}

} // namespace Dodi
