#pragma once

#include "engine/time/Routine.h"
#include "ui/frames/BaseFrame.h"
#include "widgets/TweenConfig.h"

namespace Engine {
class Button;
class Text;
} // namespace Engine

namespace Dodi {

class DuelScoreWidget;
class LiveText;
class PvpPlayerWidget;
enum class ContestState;

/// Main window of the contest: here the player bets, meets the opponent, and sees both scores.
class PvpEventWindow final : public BaseFrame {
public:
    struct Page {
        ContestState state;
        int price, reward, level; // `level` unlocks the contest
        std::function<std::string()> timeLeft;
    };
    Base::Signal<> PlayPressed, InfoPressed;
    Engine::Ref<PvpPlayerWidget> localPlayerWidget, opponentPlayerWidget;
    Engine::Ref<DuelScoreWidget> duelScoreWidget;

    void Show(const Page& page);
    /// Hides the hint and disables the button while an opponent is searched for.
    void ShowSearch();
    /// Animates how both bets fly to the prize, which grows with each.
    Engine::Routine PlayBets(int reward);

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override { hasHint = false; }

private:
    /// Replaces the hint with a short animation.
    void SetHint(const std::string& text);

    Engine::Ref<LiveText> timer;
    Engine::Ref<Engine::Text> hint, rewardText, buttonText, priceText;
    Engine::Ref<Engine::Button> playButton, infoButton;
    Engine::Ref<Engine::SceneObject> versus, coin, prize;
    /// Price of a duel. Only shown while the contest is locked; after that the button shows the price.
    Engine::Ref<Engine::SceneObject> price;
    std::vector<Engine::Ref<Engine::SceneObject>> bets;
    std::vector<Base::Vector3> betPositions;
    TweenConfig hintTweenConfig{0.2f, "OutQuad"};
    bool hasHint = false;
    Base::Connections clicks;
};

/// Result of a duel.
class PvpDuelResultsWindow final : public BaseFrame {
public:
    Engine::Ref<PvpPlayerWidget> localPlayerWidget, opponentPlayerWidget;

    /// With equal scores the player wins.
    void Show(int playerScore, int opponentScore, int reward);

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Routine Play(int playerScore, int opponentScore);

    Engine::Ref<DuelScoreWidget> duelScoreWidget;
    Engine::Ref<Engine::SceneObject> win, lose; // visible after a victory, and after a defeat
    Engine::Ref<Engine::Text> rewardText;
    Engine::Ref<Engine::Button> continueButton;
    Base::Connections clicks;
};

} // namespace Dodi
