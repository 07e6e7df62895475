/*
 * Shows a competition's standings in a level window and keeps them current. Add() copies the
 * template, slides it in and connects the caller's `fill` to the `refreshing` signal. Each
 * Refresh() raises that signal with an empty Content, which `fill` completes, and Show() turns it
 * into rows, a finish line or an invitation. The connections returned by Add() control the panel's
 * life: once they end, it keeps its last content.
 */
#include "features/leaderboards/StandingsPanel.h"

#include "app/features/Hooks.h"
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
#include "ui/widgets/Widgets.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

void StandingsPanel::Describe(Base::Fields& f) {
    FIELDS(f, picture, table, invitation, time, invitationText, buttonText, panelButton, invitationButton, slots);
    f("finishLine", finishLine, {.child = "Table/Finish"});
    FIELDS(f, title, appearDuration, moveEase, punchVector, punchTime, punchVibro, punchElastic, punchEase);
}

void StandingsPanel::Created() {
    for (auto& button : {panelButton, invitationButton})
        connections += button->Clicked.Subscribe([this] { Clicked.Raise(); });
}

Base::Connections StandingsPanel::Add(LevelWindow window, Engine::SceneObject& parent, const std::string& icon,
                                      const std::string& panelTemplate, std::function<void(Content&)> fill,
                                      std::function<void()> onPressed) {
    Base::Connections events;
    const auto original = App().content.Load<StandingsPanel>(panelTemplate);
    if (!original) return events;
    auto& panel = Engine::Copy(*original, &parent);
    panel.defaultPicture = App().content.Load<Engine::Sprite>(icon);
    Engine::SceneObject& object = panel.Object();
    const Base::Vector3 target = object.LocalPosition();
    // Starts 500 units lower, slides up to the place set in the template and then swings.
    object.SetLocalPosition(target - Base::Vector3{0, 500, 0});
    Engine::NewSequence()
        .Append(Engine::MoveLocalTo(object, target, panel.appearDuration).SetEase(panel.moveEase))
        .Append(Engine::PunchPosition(object, panel.punchVector, panel.punchTime, panel.punchVibro, panel.punchElastic)
                    .SetEase(panel.punchEase))
        .TieTo(object);
    // Both subscriptions have to come before the first Refresh(), which needs `fill` for its
    // content and looks for a handler of Clicked to decide whether the panel can be pressed.
    events += panel.refreshing.Subscribe(std::move(fill));
    if (window == LevelWindow::Briefing)
        events += panel.Clicked.Subscribe(std::move(onPressed));
    else
        panel.Object().Get<Engine::Image>()->takesTouches = false; // after a victory, a tap anywhere continues
    panel.Refresh();
    return events;
}

void StandingsPanel::Update() {
    if (updates.TakeTurn(App().clock.UtcNow())) Refresh();
}

void StandingsPanel::Refresh() {
    updates.Restart(App().clock.UtcNow());
    Content content;
    refreshing.Raise(content);
    panelButton->SetEnabled(content.isClickable && Clicked.HasHandlers()); // not after a victory
    // Without this check, the untouched Content would turn the panel into an empty invitation.
    if (refreshing.HasHandlers()) Show(content);                           // else the competition has gone
}

void StandingsPanel::Show(const Content& content) {
    // Has to come first, as Rows() returns only the rows whose parent is active, and the variant
    // decides which layout that is.
    VariantsSelector::SelectBelow(Object(), content.variant);
    const auto& players = content.players;
    table->SetActive(!players.empty());
    invitation->SetActive(players.empty());
    time->SetText(content.time);
    if (title) title->SetText(content.title);
    picture->SetSprite(content.chestPicture.empty() ? defaultPicture
                                                    : App().content.Load<Engine::Sprite>(content.chestPicture));
    ShowFinishLine(content);
    if (players.empty()) {
        invitationText->SetText(content.invitation);
        const std::string button = content.button;
        invitationButton->Object().SetActive(!button.empty());
        if (!button.empty()) buttonText->SetText(Engine::Translate(button));
    }

    // Without players, no row passes the limit below, so all of them are hidden.
    const auto rows = Rows();
    const auto localPlayer =
        std::ranges::find(players, LocalLeaderboard::PlayerId(), &LeaderboardPlayerResultInfo::userId);
    const std::size_t maxRows = content.lines > 0 ? std::min<std::size_t>(content.lines, rows.size()) : rows.size();
    // If the player's place is beyond the visible rows, the last row is given to the player. With
    // 4 rows and the player in 7th place, the list shows places 1, 2, 3 and 7.
    const bool isFurtherDown =
        localPlayer - players.begin() >= static_cast<std::ptrdiff_t>(maxRows) && localPlayer != players.end();
    for (std::size_t i = 0; i < rows.size(); ++i) {
        rows[i]->Object().SetActive(i < std::min(maxRows, players.size()));
        if (i >= std::min(maxRows, players.size())) continue;
        const auto& player = isFurtherDown && i + 1 == maxRows ? *localPlayer : players[i];
        rows[i]->Fill(player);
        if (content.goal > 0) rows[i]->ShowScore(player.score, content.goal);
        if (player.userId != LocalLeaderboard::PlayerId()) continue;
        // Pulses only if the place differs from the one shown before. The first time, the previous
        // place is 0 and nothing moves.
        if (const int previousPlace = std::exchange(shownPlayerPlace, player.position);
            previousPlace > 0 && previousPlace != shownPlayerPlace)
            Engine::Pulse(rows[i]->Object());
    }
}

std::vector<LeaderboardPlayerInfoControl*> StandingsPanel::Rows() const {
    std::vector<LeaderboardPlayerInfoControl*> rows;
    // The order of the slots is kept, and Show() relies on it: the first row gets the first
    // player.
    for (const auto& slot : slots)
        if (slot->Object().Parent()->IsActive()) rows.push_back(slot.Get());
    return rows;
}

/// Shows the finish line behind the last player who has reached the goal, or before all players.
void StandingsPanel::ShowFinishLine(const Content& content) const {
    if (!finishLine) return;
    const auto hasFinished = [&](auto& player) { return content.goal > 0 && player.score >= content.goal; };
    const auto rows = Rows();
    const std::size_t rowCount = std::min(rows.size(), content.players.size());
    const auto finishedCount = static_cast<std::size_t>(std::ranges::count_if(content.players, hasFinished));
    // At least two rows are needed, since their distance gives the position of the line. If all
    // players have reached the goal, there is nobody to separate and the line is hidden.
    finishLine->SetActive(content.goal > 0 && rowCount > 1 && finishedCount < content.players.size());
    if (!finishLine->IsActive()) return;
    // Lists may run from the last place to the first, and then those who have finished are at the
    // end. With 5 players of whom 2 have finished, the line is before index 3 in such a list and
    // before index 2 otherwise.
    const bool isLastFirst = content.players.front().position > content.players.back().position;
    const std::size_t lineIndex =
        isLastFirst ? content.players.size() - finishedCount : finishedCount; // the line is before this player
    const auto positionOf = [&](std::size_t row) { return rows[row]->Object().LocalPosition(); };
    // Half the way from one row to the next, which assumes even spacing. With rows at 0, -80 and
    // -160, it is -40, and a line before index 2 lies at -160 + 40 = -120. If that player has no
    // row, the line goes half a step behind the last row.
    const Base::Vector3 half = (positionOf(1) - positionOf(0)) * 0.5f;
    finishLine->SetLocalPosition(lineIndex < rowCount ? positionOf(lineIndex) - half : positionOf(rowCount - 1) + half);
}

} // namespace Dodi
