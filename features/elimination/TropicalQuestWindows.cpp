/*
 * Runs two windows of an elimination event: a page of faces with a number that counts up, and a
 * screen where avatars move from island to island. On the screen, Setup() builds the whole
 * picture, after a win from the state before it, and PlayStage() then animates the way to the
 * state already saved. Avatars are told apart by index: the last `dropping` of the `visible` ones
 * fall, and those before them jump on. OnHide() or another Setup() can cut off a routine halfway,
 * so Setup() relies on nothing that an earlier animation left behind.
 */
#include "features/elimination/TropicalQuestWindows.h"

#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/time/Ask.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"
#include "features/leaderboards/LocalLeaderboard.h"
#include "features/profile/ChooseAvatarController.h"
#include "sdk/effects/TutorialStepOverlay.h"
#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/Appearing.h"
#include "ui/widgets/LiveText.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "ui/widgets/Tooltips.h"
#include "widgets/Counter.h"
#include "widgets/Effects.h"
#include "widgets/ScreenTitle.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Dodi {

using Base::Vector3;
using Engine::App;
using Engine::Ease;

// --- IslandAvatar

void IslandAvatar::Show(const OpponentInfo& opponent) const {
    std::string spriteName = opponent.avatarId; // see OpponentInfo::avatarId
    // Removes all colons, so that an id such as "a:b" gives the sprite name "ab".
    std::erase(spriteName, ':');
    face->Show({opponent.id, Base::Upper(opponent.id), "", spriteName});
}

void IslandAvatar::ShowPlayer() const { face->ShowPlayer(); }

// --- TropicalQuestPlayersWindow

void TropicalQuestPlayersWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, title, avatars, playerAvatar, description, number, appearSound, crowdSound, playerName, coins);
}

void TropicalQuestPlayersWindow::OnInitialize() {
    click = closeButton->Clicked.Subscribe([this] { Close(); });
}

// Rounds up, so 4.2 already shows as 5, while 0 stays 0. The format gets the running number as {0}
// and the final one as {1}.
void TropicalQuestPlayersWindow::ShowNumber(float value) {
    shownNumber = value;
    number->SetText(Base::Format(page.numberFormat, static_cast<int>(std::ceil(value)), page.number));
}

void TropicalQuestPlayersWindow::Show(Page newPage) {
    // Comes first, because ShowNumber() and the tweens below read `page`. ShowNumber(0) then
    // resets shownNumber, from which the count starts, also when the window is used again.
    page = std::move(newPage);
    description->SetText(page.text);
    playerAvatar->ShowPlayer();
    playerName->SetText(ChooseAvatarController::NameOrYou());
    ShowNumber(0);
    appearance.Kill();
    appearance = Engine::NewSequence();
    for (std::size_t i = 0; i < avatars.size(); ++i) {
        Engine::SceneObject& avatar = avatars[i]->Object();
        avatar.SetActive(i < page.opponents.size());
        if (i >= page.opponents.size()) continue;
        avatars[i]->Show(page.opponents[i]);
        // Avatar 5, for example, starts at 0.3 + 0.08 * 5 = 0.7 seconds.
        appearance.Insert(0.3f + 0.08f * static_cast<float>(i), Engine::PopIn(avatar, 0.3f, 1.6f));
    }
    appearance.Insert(0.3f, Engine::Animate([this] { return shownNumber; }, [this](float value) { ShowNumber(value); },
                                            static_cast<float>(page.number), 1.4f));
    appearance.Insert(0.3f, [this] { crowdNoise = PlaySound(crowdSound); });
    title->PrepareAppearAnimation();
    appearance.Insert(0.1f, [this] { title->PlayAppearAnimation(); });
    if (coins) coins->SetCount(page.coins);
    // If there are coins to take, the button stays locked until the whole sequence is complete, so
    // the number has finished counting by then. Otherwise the window can be closed at once.
    closeButton->SetInteractable(!page.take);
    appearance.OnComplete([this] { closeButton->SetInteractable(true); });
    appearance.TieTo(Object());
    Ui().SoundManager().Play(appearSound);
}

void TropicalQuestPlayersWindow::OnHide() {
    // The crowd may still be heard when the window closes early. There may be no sound manager at
    // this point.
    if (auto* sounds = Modules::Sound::SoundManager::Current(); sounds && crowdNoise) sounds->Stop(crowdNoise);
    crowdNoise = {};
}

void TropicalQuestPlayersWindow::Close() {
    // Clears the function before it is called, so one page pays only once. A later call finds it
    // empty and just hides the window.
    const auto take = std::exchange(page.take, nullptr);
    if (!take) return Ui().HideActiveFrame(*this);
    closeButton->SetInteractable(false);
    // Runs before the coins fly, so the payment does not depend on the flight being finished.
    // TakeCoins() uses the `coins` counter, so a page with `take` needs a window that has one.
    take();
    StartRoutine(TakeCoins());
}

Engine::Routine TropicalQuestPlayersWindow::TakeCoins() {
    co_await coins->Receive(Object(), "flights/WonCoins", number->Object().Position(), page.number);
    Ui().HideActiveFrame(*this);
}

// --- TropicalQuestEventScreen

void TropicalQuestEventScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, islands, avatarsRoot, opponentAvatar, playerAvatar, statusDescriptionText, currentLevelText,
           statusDescriptionTextSmall, backSmall, currentPlayersText, timer, backButton, infoButton,
           tapToContinueButton, tooltip, tutorialSteps, tutorialsBack, treasure, closedTreasure, openTreasure, title,
           parts);
}

void TropicalQuestEventScreen::OnInitialize() {
    for (auto& button : {backButton, tapToContinueButton}) clicks += button->Clicked.Subscribe([this] { Exit(); });
    clicks += infoButton->Clicked.Subscribe([this] { InfoPressed.Raise(); });
    for (std::size_t i = 0; i < islands.size(); ++i)
        clicks += islands[i]->Object().Get<Engine::Button>()->Clicked.Subscribe([this, i] {
            // During the tutorial the same tooltip is filled by PlayTutorial(), and a touch on an
            // island must not replace its text.
            if (currentIsland >= 0 && !isInTutorial) ShowIslandTooltip(i);
        });
}

/// Closes the screen, even during an animation.
void TropicalQuestEventScreen::Exit() { Ui().HideActiveFrame(*this); }

void TropicalQuestEventScreen::OnHide() {
    // Without this, PlayStage() and PlayTutorial() would go on behind the hidden screen, and
    // PlayStage() could still raise AllAnimationsFinished.
    stageAnimation.Kill();
    StopRoutines();
}

void TropicalQuestEventScreen::Setup(Mode mode, CompetitionController& competition,
                                     std::function<std::string()> timeLeft) {
    // Indexed by Mode, so the order must follow the enum: WonStage is 1 and gives "nextstep",
    // while WonCompetition and AfterWonCompetition both give "completed".
    static constexpr const char* states[] = {"description", "nextstep",  "failed",
                                             "completed",   "completed", "failedbytime"};
    const auto& save = competition.Save;
    const int stages = competition.Config.StagesCount();
    opponents = save.CurrentOpponentsCount;
    initialOpponents = competition.Config.InitialOpponentsCount;
    const bool isAnimated = mode == Mode::WonStage || mode == Mode::WonCompetition || mode == Mode::LostCompetition;
    for (auto& text : {statusDescriptionText, statusDescriptionTextSmall})
        text->SetText(Base::Format(
            Engine::Translate(std::string("tropicalquest.eventwindow.") + states[static_cast<std::size_t>(mode)]),
            stages));
    const bool isRunning = mode == Mode::Info || mode == Mode::WonStage || mode == Mode::LostCompetition;
    currentIsland = isRunning ? save.CurrentStage : -1;
    const bool hasWon = mode == Mode::WonStage || mode == Mode::WonCompetition;
    timer->Object().SetActive(mode == Mode::Info || hasWon);
    timer->Show(std::move(timeLeft));
    // In WonCompetition neither this button nor the back button is shown, so the player can't
    // leave before AllAnimationsFinished is raised.
    tapToContinueButton->Object().SetActive(isAnimated && mode != Mode::WonCompetition);
    backButton->Object().SetActive(mode != Mode::WonCompetition);
    const bool hasLost = mode == Mode::LostCompetition || mode == Mode::AfterLoseCompetition;
    infoButton->Object().SetActive(hasLost || mode == Mode::Info);
    title->SetActive(true);
    for (auto& part : parts) part->SetActive(!hasLost);
    backSmall->SetActive(hasLost);
    treasure->SetSprite(mode == Mode::AfterWonCompetition ? openTreasure : closedTreasure);

    // Copies are kept for later calls, and only missing ones are made. Place() decides how many of
    // them are visible.
    while (avatars.size() < save.Opponents.size())
        avatars.emplace_back(&Engine::Copy(*opponentAvatar, avatarsRoot.Get()));
    for (std::size_t i = 0; i < save.Opponents.size(); ++i) avatars[i]->Show(save.Opponents[i]);
    if (!player) player = &Engine::Copy(*playerAvatar, avatarsRoot.Get());
    player->ShowPlayer();
    CustomDebug::LogFormat("[Tropical quest]: Event window: created {0} avatars", save.Opponents.size());

    // A routine from an earlier call would move the avatars that are placed below. EndTutorial()
    // is needed too, because a stopped PlayTutorial() doesn't reach its own clean-up.
    StopRoutines();
    EndTutorial();
    stageAnimation.Kill();
    // After a win the save already holds the new stage. With CurrentStage = 3 the picture starts
    // on island 2, and PlayStage() takes the avatars to island 3.
    const int island = hasWon                               ? save.CurrentStage - 1
                       : mode == Mode::AfterLoseCompetition ? stages // the opponents have gone on without the player
                                                            : save.CurrentStage;
    // After a win this is the count before the stage, from which PlayStage() counts down to
    // `opponents`.
    const int shownOpponents = mode == Mode::AfterLoseCompetition ? competition.LooseOpponentsCount
                               : hasWon                           ? competition.PreviousOpponentsCount
                                                                  : opponents;
    currentLevelText->SetText(Base::Format("{0}/{1}", island, stages));
    // ShowPlayers() always adds the player, who is out after a defeat.
    const int others = mode == Mode::AfterLoseCompetition ? shownOpponents - 1 : shownOpponents;
    ShowPlayers(static_cast<float>(others));
    // Only some of the many opponents are visible. Two or three of them drop out, and all others jump to the next
    // island.
    const auto& shownIsland = IslandAt(island);
    const int avatarCount = static_cast<int>(avatars.size());
    const int dropping =
        isAnimated ? std::min({App().random.Integer(2, 4), shownIsland.LoosePlaceCount(), avatarCount}) : 0;
    // The last limit leaves out the loose places that nobody drops from. With 40 opponents left,
    // dropping = 2, 12 avatars and 10 places of which 3 are loose, this is min(42, 12, 10 - (3 -
    // 2)) = 9: seven avatars on firm places and two on loose ones.
    const int visible =
        std::min({(isAnimated ? opponents : shownOpponents) + dropping, avatarCount,
                  shownIsland.OpponentPlaceCount() - (isAnimated ? shownIsland.LoosePlaceCount() - dropping : 0)});
    Place(island, visible, dropping, mode != Mode::AfterLoseCompetition);
    // Must follow Place(), which puts the player on the usual place and activates all visible
    // avatars. The avatar hidden here still gets its fall in PlayStage(), but nobody sees it.
    if (mode == Mode::LostCompetition && dropping > 0) { // the player drops out, too, from the last of these places
        Engine::SceneObject& lastAvatar = avatars[static_cast<std::size_t>(visible - 1)]->Object();
        player->Object().SetLocalPosition(lastAvatar.LocalPosition());
        lastAvatar.SetActive(false);
    }
    FrameAnimationTweener::PlayAppearAnimation(*this);
    if (isAnimated) StartRoutine(PlayStage(mode, island, visible, dropping, stages));
    // The mode is tested first, so other modes leave the flag alone. The flag is set when the
    // tutorial starts, so it isn't repeated for a player who closes the screen halfway. Info has
    // no stage animation, so the tutorial never runs alongside PlayStage().
    if (mode == Mode::Info && !std::exchange(competition.Save.EventScreenFirstOpenTutorialShown, true)) {
        competition.MarkForSaving();
        StartRoutine(PlayTutorial());
    }
}

/// Returns how many players are left, including the player.
int TropicalQuestEventScreen::RemainingPlayers() const {
    // shownOthers has fractions while the counter runs: 19.6 is rounded to 20 and gives 21 with
    // the player. The limit keeps the first number of "{0}/{1}" from exceeding the second.
    return std::clamp(static_cast<int>(std::nearbyint(shownOthers)) + 1, 0, initialOpponents);
}

void TropicalQuestEventScreen::ShowPlayers(float others) {
    shownOthers = others;
    currentPlayersText->SetText(Base::Format("{0}/{1}", RemainingPlayers(), initialOpponents));
}

TropicalQuestEventsScreenIsland& TropicalQuestEventScreen::IslandAt(int number) const {
    // Numbers past the end mean the last island, such as `stages` after a defeat or `island + 1`
    // in PlayStage(). There must be at least one island.
    return *islands[static_cast<std::size_t>(std::clamp(number, 0, static_cast<int>(islands.size()) - 1))];
}

void TropicalQuestEventScreen::Place(int island, int visible, int dropping, bool hasPlayer) {
    for (std::size_t i = 0; i < islands.size(); ++i) islands[i]->Show(static_cast<int>(i) < island);
    // Scale and turn are reset because DropOut() leaves an avatar shrunk to nothing and turned.
    // Positions come from the islands, so avatarsRoot must have the same local coordinates as the
    // parent of the islands.
    const auto placeAvatar = [](Engine::SceneObject& avatar, Vector3 position) {
        avatar.SetLocalPosition(position);
        avatar.SetLocalScale(Vector3::One);
        avatar.SetLocalEuler({});
    };
    const std::vector<Vector3> places = IslandAt(island).PlacesFor(visible, dropping);
    for (std::size_t i = 0; i < avatars.size(); ++i) {
        avatars[i]->Object().SetActive(i < places.size());
        if (i < places.size()) placeAvatar(avatars[i]->Object(), places[i]);
    }
    player->Object().SetActive(hasPlayer);
    placeAvatar(player->Object(), IslandAt(island).PlayerPlace());
    // Opponents copied in a later Setup() may come after the player under avatarsRoot, so the
    // order is restored each time.
    player->Object().SetAsLastSibling();
}

Engine::Tween TropicalQuestEventScreen::Jump(Engine::SceneObject& avatar, Vector3 target, float delay) const {
    // The highest point is 150 above the midpoint: a jump from (0, 0) to (200, 100) passes (100,
    // 200). The start is read now and not after the delay, so the avatar must already stand where
    // it jumps from.
    const Vector3 top = (avatar.LocalPosition() + target) / 2 + Vector3{0, 150, 0};
    const auto& parent = *avatar.Parent();
    return Engine::MoveAlong(avatar, {parent.LocalToWorld(top), parent.LocalToWorld(target)}, 0.55f)
        .SetEase(Ease::InOutSine)
        .SetDelay(delay);
}

// The arguments are values, because the routine goes on long after Setup() has returned.
Engine::Routine TropicalQuestEventScreen::PlayStage(Mode mode, int island, int visible, int dropping, int stages) {
    const bool hasLost = mode == Mode::LostCompetition;
    const auto& current = IslandAt(island);
    co_await Engine::Seconds(0.6);
    stageAnimation = Engine::NewSequence();
    stageAnimation.Insert(0, current.PlayHideAnimation());
    // Goes backwards from the last visible avatar. With visible = 9 and dropping = 2, avatar 8
    // falls at 0 and avatar 7 at 0.1 seconds, and avatars 0 to 6 stay for the jump. A losing
    // player falls after them, at 0.2.
    for (int i = 0; i < dropping; ++i)
        stageAnimation.Insert(0.1f * static_cast<float>(i),
                              current.DropOut(avatars[static_cast<std::size_t>(visible - 1 - i)]->Object()));
    if (hasLost)
        stageAnimation.Insert(0.1f * static_cast<float>(dropping), current.DropOut(player->Object()));
    else
        stageAnimation.Insert(0, Engine::Animate([this] { return shownOthers; },
                                                 [this](float value) { ShowPlayers(value); },
                                                 static_cast<float>(opponents), 0.8f));
    stageAnimation.TieTo(Object());
    co_await stageAnimation;
    if (!hasLost) {
        constexpr float nextJump = 0.07f; // seconds between two jumps
        // If all visible opponents have dropped out, the player jumps alone.
        Ui().SoundManager().Play(visible > dropping ? "tropical_quest_icons_jump" : "tropical_quest_single_icon_jump");
        currentLevelText->SetText(Base::Format("{0}/{1}", island + 1, stages));
        const auto& next = IslandAt(island + 1);
        // Nobody drops out here, so loose places are filled like the others. Those who fell had
        // the highest indexes, so avatars[i] can simply take places[i].
        const std::vector<Vector3> places = next.PlacesFor(visible - dropping, 0);
        stageAnimation = Engine::NewSequence();
        stageAnimation.Insert(0, Jump(player->Object(), next.PlayerPlace(), 0));
        for (std::size_t i = 0; i < places.size(); ++i)
            stageAnimation.Insert(0, Jump(avatars[i]->Object(), places[i], nextJump * static_cast<float>(i + 1)));
        stageAnimation.TieTo(Object());
        co_await stageAnimation;
        // The jumps already end at these positions. This call shows the old island as passed and
        // deactivates the avatars that have fallen.
        Place(island + 1, visible - dropping, 0, true);
    }
    if (mode == Mode::WonCompetition) {
        PlaySound("tropical_quest_confetti");
        treasure->SetSprite(openTreasure);
        Engine::PunchScale(treasure->Object(), {0.35f, 0.35f, 0}, 0.5f, 4).TieTo(Object());
        PlayEffect("ui/Confetti", Object());
        co_await Engine::Seconds(1.6); // time to enjoy the confetti
        OnAnimationFinish();
    }
}

/// Hides everything but the islands, which stay behind the window with the treasure.
void TropicalQuestEventScreen::OnAnimationFinish() {
    // Setup() decides about these parts, the title and the timer anew when the screen is used
    // again.
    for (auto& part : parts) part->SetActive(false);
    title->SetActive(false);
    timer->Object().SetActive(false);
    tooltip->Hide(true);
    // Comes last, so that listeners find everything already hidden.
    AllAnimationsFinished.Raise();
}

// --- explanations

void TropicalQuestEventScreen::ShowIslandTooltip(std::size_t island) {
    const bool isFirst = island == 0, isTreasure = island + 1 == islands.size();
    const bool isCurrent = !isInTutorial && static_cast<int>(island) == currentIsland;
    // The first match wins, so the first and the last island keep their own texts even when the
    // player stands there. In the tutorial isCurrent is false, and island 1 gets the general text.
    const char* term = isFirst ? "tutorial1" : isTreasure ? "tutorial3" : isCurrent ? "tutorial4" : "tutorial2";
    tooltip->SetContent(Base::Format(Engine::Translate(std::string("tropicalquest.eventwindow.") + term),
                                     isFirst ? initialOpponents : RemainingPlayers()));
    tooltip->ShowTooltip(islands[island]->Object().Position(), isTreasure ? TooltipAlign::Down : TooltipAlign::Up);
}

/// Explains the islands step by step. Each step highlights its islands until the next touch.
Engine::Routine TropicalQuestEventScreen::PlayTutorial() {
    isInTutorial = true;
    tooltip->SetControlledByOtherProcess(true);
    tutorialsBack->Object().SetActive(true);
    co_await Engine::Seconds(0.5);
    // Not awaited, so the first step appears while the background is still getting darker.
    FadeTo(*tutorialsBack, 0.8f, 0.6f);
    // Steps beyond these three leave the tooltip as it is.
    const std::size_t explained[] = {0, 1, islands.size() - 1};
    for (std::size_t i = 0; i < tutorialSteps.size(); ++i)
        co_await Engine::Ask<>([&](auto done) {
            tutorialSteps[i]->Show(done);
            if (i < std::size(explained)) ShowIslandTooltip(explained[i]);
        });
    tooltip->Hide(true);
    // Awaited, because EndTutorial() switches the dimming off and would cut the fade short.
    co_await FadeTo(*tutorialsBack, 0, 0.3f);
    EndTutorial();
}

void TropicalQuestEventScreen::EndTutorial() {
    // Makes repeated calls harmless. Setup() calls this every time, which also clears up a
    // tutorial that OnHide() stopped halfway.
    if (!std::exchange(isInTutorial, false)) return;
    tooltip->Hide(true);
    tooltip->SetControlledByOtherProcess(false);
    tutorialsBack->SetAlpha(0);
    tutorialsBack->Object().SetActive(false);
    for (auto& step : tutorialSteps)
        if (step->Object().IsActive()) step->Hide();
}

} // namespace Dodi
