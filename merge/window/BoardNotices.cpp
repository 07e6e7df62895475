/*
 * Turns refusals of the board into notices for the player. A tapped blocker leaves its level here,
 * and a later refusal puts it into its text.
 */
#include "merge/window/BoardNotices.h"

#include "base/Text.h"
#include "engine/text/Languages.h"

namespace MergeGame {

void BoardNotices::Follow(MergeController& newGame) {
    game = &newGame;
    connections.Clear();
    // Must arrive before the refusal for a low level, or the text names the level of an earlier
    // box.
    connections += game->Control().BlockerTapped.Subscribe([this](auto& box) { levelOfBox = box.UnlockLevelIndex; });
    connections += game->Board().Refused.Subscribe([this](Refusal refusal, auto*) { Show(refusal); });
}

void BoardNotices::Show(Refusal refusal) const {
    switch (refusal) {
    case Refusal::OutOfEnergy: return; // the energy popup opens instead
    case Refusal::Charging: return Show("chargingLabel");
    case Refusal::CanNotMerge: return Show("canNotMergeLabel");
    case Refusal::NothingToAccelerate: return Show("nothingToAccelerateLabel");
    case Refusal::Covered: return Show("tooltip");
    case Refusal::LevelTooLow:
        return Show("tooltip", Base::Format(Engine::Translate("merge_open_by_level"), levelOfBox));
    case Refusal::NoSpace: break;
    }
    // The tutorial about missing space must wait until the player has read this.
    Show("notEnoughSpaceLabel", "", [game = game] {
        // Checked when the notice calls back, not when the refusal comes.
        if (game && game->GameStarted()) game->Board().Happened.Raise(EventType::OutOfFreeSpace, nullptr);
    });
}

void BoardNotices::Show(std::string_view label, const std::string& customText, std::function<void()> onHide) const {
    // The label is the name of a child. If it or its component isn't found, nothing is shown and
    // onHide is dropped, so OutOfFreeSpace isn't raised either.
    Engine::SceneObject* const found = notices->FindChild(label);
    if (auto* const notice = found ? found->Get<NotEnoughSpaceLabel>() : nullptr)
        notice->Show(*game, customText, std::move(onHide));
}

} // namespace MergeGame
