/*
 * Decides whether the current room has Quon quests to announce and shows them as cards in an
 * AnnouncementWindow. Show() asks FindCrafts(), records the room in RoomsShowed, opens the window
 * and turns the quests into cards for it. The result goes to done: Shown::Nothing if there are no
 * crafts or no window, otherwise Shown::Something once the window reports that it has finished.
 */
#include "features/announcement/RoomAnnouncement.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/text/Text.h"
#include "engine/ui/Image.h"
#include "features/announcement/AnnouncementWindow.h"
#include "meta/quests/MetagameManager.h"
#include "rooms/config/RoomsData.h"
#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"

#include <algorithm>

namespace Dodi {

std::vector<const Quest*> AnnouncementFeatureController::FindCrafts() const {
    const RoomQuests& quests = game.meta.Quests();
    // Rooms of other branches are not announced.
    const RoomPrefab* main = game.meta.Rooms()[BranchType::Main].Find(quests.Room());
    const bool wasAnnounced = std::ranges::find(save.RoomsShowed, quests.Room()) != save.RoomsShowed.end();
    // main is null if the main branch doesn't have this room, so it is tested before
    // showAnnouncement is read.
    if (wasAnnounced || !quests.Completed().empty() || !main || !main->showAnnouncement) return {};
    std::vector<const Quest*> crafts;
    for (const Quest& quest : quests.All())
        if (quest.data->Action.ActionType == QuestActionData::ActionTypes::Quon) crafts.push_back(&quest);
    return crafts;
}

void AnnouncementFeatureController::Show(GameState, Engine::Completion<Shown> done) {
    CustomDebug::Log("[announcementFeatureController] Start");
    const auto crafts = FindCrafts();
    if (crafts.empty()) return done(Shown::Nothing);
    // From here on FindCrafts() returns nothing for this room, so the list has to be made before
    // this line.
    save.RoomsShowed.push_back(game.meta.Quests().Room());
    MarkForSaving();
    // The callback holds pointers to the quests, not copies, so the quests must stay in place
    // until it runs.
    game.ui.Windows->Show<AnnouncementWindow>("AnnouncementWindow", [done, crafts](auto* window) {
        if (!window) return done(Shown::Nothing);
        std::vector<MinigameViewData> minigames;
        for (const Quest* craft : crafts) {
            const QuestTaskData& task = *craft->data;
            const std::string& name =
                task.AnnouncementLocalizationKey.TextId.empty() ? task.TextId : task.AnnouncementLocalizationKey.TextId;
            // A quest whose icon can't be loaded gets no card; the others are still shown.
            auto icon = Engine::App().content.Load<Engine::Sprite>(task.IconRef.Address());
            if (icon)
                minigames.emplace_back(std::move(icon), name);
            else
                Engine::Log::Error(
                    Base::Format("[announcementFeatureController] icon for minigame ${0} is not found", task.ID));
        }
        window->Show(minigames, [done] { done(Shown::Something); });
    });
}

} // namespace Dodi
