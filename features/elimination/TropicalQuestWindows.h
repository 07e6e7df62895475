#pragma once

#include "engine/motion/Tween.h"
#include "features/elimination/TropicalQuest.h"
#include "features/elimination/TropicalQuestIsland.h"
#include "features/leaderboards/PlayerFace.h"
#include "sdk/sound/SoundManager.h"
#include "ui/frames/BaseFrame.h"

namespace Engine {
class Button;
class Image;
class Text;
} // namespace Engine

namespace Modules::General {
class TutorialStepOverlay;
}

namespace Dodi {

class LiveText;
class MetaScreenStatisticsContainer;
class ScreenTitleLocalize;
class TextTooltip;

/// Somebody on an island.
class IslandAvatar final : public Engine::Component {
public:
    void Show(const OpponentInfo& opponent) const;
    void ShowPlayer() const;
    void Describe(Base::Fields& f) override { FIELDS(f, face); }

private:
    Engine::Ref<PlayerFace> face;
};

/// Those with whom the player competes, or shares the treasure: they come one after the other, and a number grows.
class TropicalQuestPlayersWindow final : public BaseFrame {
public:
    struct Page {
        std::vector<OpponentInfo> opponents;
        std::string text;
        int number = 0;
        std::string numberFormat = "{0}";
        /// What he has, and what gives him that number of coins, when there is something to take. Without it the window
        /// can go at any time.
        int coins = 0;
        std::function<void()> take;
    };
    void Show(Page newPage);

    std::function<void()> OnCloseRequestedByBackButton() override {
        return [this] {
            if (!coins) Close();
        };
    }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override;

private:
    void ShowNumber(float value);
    void Close();
    Engine::Routine TakeCoins();

    Engine::Ref<ScreenTitleLocalize> title;
    std::vector<Engine::Ref<IslandAvatar>> avatars;
    Engine::Ref<IslandAvatar> playerAvatar;
    Engine::Ref<Engine::Text> description, number, playerName;
    Engine::Ref<MetaScreenStatisticsContainer> coins; // where there is something to take
    std::string appearSound, crowdSound;              // the second one while they come
    Page page;
    float shownNumber = 0;
    Engine::Sequence appearance;
    Modules::Sound::SoundHandle crowd;
    Base::Connection click;
};

/// The islands, and who is on them.
class TropicalQuestEventScreen final : public BaseFrame {
public:
    enum class Mode { Info, WonStage, LostCompetition, WonCompetition, AfterWonCompetition, AfterLoseCompetition };

    /// The last level is played out: some drop out, and the others jump on.
    void Setup(Mode mode, CompetitionController& competition, std::function<std::string()> timeLeft);
    Base::Signal<> InfoPressed;
    /// The last island is reached. The screen stays until somebody closes it.
    Base::Signal<> AllAnimationsFinished;

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override;

private:
    TropicalQuestEventsScreenIsland& IslandAt(int number) const;
    /// The last of those that are seen drop out.
    void Place(int island, int seen, int dropping, bool hasPlayer);
    int PlayersLeft() const;
    void ShowPlayers(float others);
    Engine::Routine PlayStage(bool hasLost, int island, int seen, int dropping, int stages);
    Engine::Tween Jump(Engine::SceneObject& who, Base::Vector3 target, float delay) const;
    Engine::Routine PlayTutorial();
    void EndTutorial();
    void Explain(std::size_t island);
    void Exit();
    void OnAnimationFinish();

    std::vector<Engine::Ref<TropicalQuestEventsScreenIsland>> islands; // from the first one to the treasure
    Engine::Ref<Engine::SceneObject> avatarsRoot;
    Engine::Ref<IslandAvatar> opponentAvatar, playerAvatar; // templates
    Engine::Ref<Engine::Text> statusDescriptionText, statusDescriptionTextSmall, currentLevelText, currentPlayersText;
    Engine::Ref<LiveText> timer;
    Engine::Ref<Engine::Button> backButton, infoButton, tapToContinueButton;
    Engine::Ref<TextTooltip> tooltip;
    std::vector<Engine::Ref<Modules::General::TutorialStepOverlay>> tutorialSteps; // each with its islands
    Engine::Ref<Engine::Image> tutorialsBack;                                      // dark, behind them
    Engine::Ref<Engine::Image> treasure;
    std::shared_ptr<Engine::Sprite> closedTreasure, openTreasure;
    Engine::Ref<Engine::SceneObject> title;
    std::vector<Engine::Ref<Engine::SceneObject>> parts; // that say nothing to who has lost
    Engine::Ref<Engine::SceneObject> backSmall;          // is only for him

    std::vector<Engine::Ref<IslandAvatar>> avatars;
    Engine::Ref<IslandAvatar> player;
    int opponents = 0, initialOpponents = 0;
    int currentIsland = -1; // none when it is over
    bool isInTutorial = false;
    float shownPlayers = 0;
    Engine::Sequence motion;
    Base::Connections clicks;
};

} // namespace Dodi
