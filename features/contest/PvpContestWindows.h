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

/// The player bets here, meets an opponent and sees who is ahead.
class PvpEventWindow final : public BaseFrame {
public:
    struct Page {
        ContestState state;
        int price, reward, level; // from which on he may take part
        std::function<std::string()> timeLeft;
    };
    Base::Signal<> PlayPressed, InfoPressed;
    Engine::Ref<PvpPlayerWidget> localPlayerWidget, opponentPlayerWidget;
    Engine::Ref<DuelScoreWidget> duelScoreWidget;

    void Show(const Page& page);
    /// An opponent is looked for.
    void ShowSearch();
    /// Both pay, and the prize grows with each bet.
    Engine::Routine PlayBets(int reward);

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override { hasHint = false; }

private:
    /// One hint makes way for the next.
    void SetHint(const std::string& text);

    Engine::Ref<LiveText> timer;
    Engine::Ref<Engine::Text> hint, rewardText, buttonText, priceText;
    Engine::Ref<Engine::Button> playButton, infoButton;
    Engine::Ref<Engine::SceneObject> versus, coin, prize;
    Engine::Ref<Engine::SceneObject> price; // what a duel costs, as long as the button does not say it
    std::vector<Engine::Ref<Engine::SceneObject>> bets;
    std::vector<Base::Vector3> betPlaces;
    TweenConfig hintTweenConfig{0.2f, "OutQuad"};
    bool hasHint = false;
    Base::Connections clicks;
};

/// Who has won a duel.
class PvpDuelResultsWindow final : public BaseFrame {
public:
    Engine::Ref<PvpPlayerWidget> localPlayerWidget, opponentPlayerWidget;

    /// Of equal ones the player wins.
    void Show(int playerScore, int opponentScore, int reward);

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Routine Play(int playerScore, int opponentScore);

    Engine::Ref<DuelScoreWidget> duelScoreWidget;
    Engine::Ref<Engine::SceneObject> win, lose; // what is seen only then
    Engine::Ref<Engine::Text> rewardText;
    Engine::Ref<Engine::Button> continueButton;
    Base::Connections clicks;
};

} // namespace Dodi
