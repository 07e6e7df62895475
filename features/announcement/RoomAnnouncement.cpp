#include "features/announcement/RoomAnnouncement.h"

#include "engine/content/Content.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "rooms/config/RoomsData.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

void AnnouncedCraft::Show(const Quest& quest) const {
    icon->SetSprite(App().content.Load<Engine::Sprite>(quest.data->IconRef.Address()));
    text->SetText(App().languages.GetLocalizedText(quest.data->TextId));
}

void AnnouncementWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("craftsRoot", craftsRoot)("craftSample", craftSample)("touchButton", touchButton);
    f("continueButton", continueButton);
}

void AnnouncementWindow::OnInitialize() {
    for (auto& button : {touchButton, continueButton}) clicks += button->Clicked.Subscribe([this] { Finish(); });
}

void AnnouncementWindow::Show(const std::vector<const Quest*>& crafts, std::function<void()> done) {
    finished = std::move(done);
    for (auto& old : craftsRoot->Children()) old->Destroy();
    float delay = 0.3f;
    for (const Quest* craft : crafts) {
        auto& view = Engine::Copy(*craftSample, craftsRoot.Get());
        view.Show(*craft);
        view.Object().SetLocalScale(Base::Vector3::Zero);
        Engine::ScaleTo(view.Object(), Base::Vector3::One, 0.35f).SetEase(Engine::Ease::OutBack).SetDelay(delay);
        delay += 0.15f;
    }
}

void AnnouncementWindow::Finish() {
    const auto done = std::exchange(finished, nullptr);
    if (!done) return;
    Ui().HideActiveFrame(*this);
    done();
}

std::vector<const Quest*> AnnouncementFeatureController::FindCrafts() const {
    const RoomQuests& quests = game.meta.Quests();
    const bool isKnown = std::ranges::find(save.RoomsShowed, quests.Room()) != save.RoomsShowed.end();
    if (isKnown || !quests.Completed().empty() || !game.meta.Rooms()[quests.Room()].showAnnouncement) return {};
    std::vector<const Quest*> crafts;
    for (const Quest& quest : quests.All())
        if (quest.data->Action.ActionType == QuestActionData::ActionTypes::Quon) crafts.push_back(&quest);
    return crafts;
}

void AnnouncementFeatureController::Show(GameState, Engine::Completion<Shown> done) {
    const auto crafts = FindCrafts();
    if (crafts.empty()) return done(Shown::Nothing);
    save.RoomsShowed.push_back(game.meta.Quests().Room());
    MarkForSaving();
    const auto answer = std::make_shared<Engine::Completion<Shown>>(std::move(done));
    game.ui.Windows->Show("AnnouncementWindow", [answer, crafts](BaseFrame* frame) {
        auto* window = dynamic_cast<AnnouncementWindow*>(frame);
        if (!window) return (*answer)(Shown::Nothing);
        window->Show(crafts, [answer] { (*answer)(Shown::Something); });
    });
}

} // namespace Dodi
