#include "features/leaderboards/StandingsPanel.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

void StandingsPanel::Describe(Base::Fields& f) {
    f("picture", picture)("table", table)("invitation", invitation)("time", time);
    f("invitationText", invitationText)("buttonText", buttonText)("panelButton", panelButton);
    f("invitationButton", invitationButton)("slots", slots);
}

void StandingsPanel::Created() {
    for (auto& button : {panelButton, invitationButton})
        connections += button->Clicked.Subscribe([this] { Clicked.Raise(); });
}

StandingsPanel& StandingsPanel::Add(Engine::SceneObject& place, const char* picture) {
    auto& panel = Engine::Copy(*App().content.Load<StandingsPanel>("features/leaderboards/Panel"), &place);
    panel.picture->SetSprite(App().content.Load<Engine::Sprite>(picture));
    Engine::SceneObject& object = panel.Object();
    const Base::Vector3 target = object.LocalPosition();
    object.SetLocalPosition(target - Base::Vector3{0, 500, 0});
    Engine::MoveLocalTo(object, target, 0.4f).SetEase(Engine::Ease::OutBack).TieTo(object);
    return panel;
}

void StandingsPanel::Update() {
    if (App().clock.UnscaledNow() >= nextRefresh) Refresh();
}

void StandingsPanel::Refresh() {
    nextRefresh = App().clock.UnscaledNow() + 1;
    if (!Refreshing.HasHandlers()) return; // nobody knows any more
    Content content;
    Refreshing.Raise(content);
    Show(content);
}

void StandingsPanel::Show(const Content& content) {
    const auto& players = content.players;
    table->SetActive(!players.empty());
    invitation->SetActive(players.empty());
    time->SetText(content.time);
    if (players.empty()) {
        invitationText->SetText(App().languages.GetLocalizedText(content.invitation));
        buttonText->SetText(App().languages.GetLocalizedText(content.button));
    }

    const auto own = std::ranges::find(players, LocalLeaderboard::PlayerId(), &LeaderboardPlayerResultInfo::userId);
    const bool isFurtherDown = own - players.begin() >= std::ssize(slots) && own != players.end();
    for (std::size_t i = 0; i < slots.size(); ++i) {
        slots[i]->Object().SetActive(i < players.size());
        if (i >= players.size()) continue;
        const auto& player = isFurtherDown && i + 1 == slots.size() ? *own : players[i];
        slots[i]->Fill(player);
        if (player.userId != LocalLeaderboard::PlayerId()) continue;
        if (const int before = std::exchange(ownPlace, player.position); before > 0 && before != ownPlace)
            Engine::Pulse(slots[i]->Object());
    }
}

} // namespace Dodi
