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

/// Avatar of the player or an opponent on an island.
class IslandAvatar final : public Engine::Component {
public:
    void Show(const OpponentInfo& opponent) const;
    void ShowPlayer() const;
    void Describe(Base::Fields& f) override { FIELDS(f, face); }

private:
    Engine::Ref<PlayerFace> face;
};

/// Window with the opponents of the player, or with those who share the treasure. The avatars appear one after the
/// other while a number counts up.
class TropicalQuestPlayersWindow final : public BaseFrame {
public:
    struct Page {
        std::vector<OpponentInfo> opponents;
        std::string text;
        int number = 0;
        std::string numberFormat = "{0}";
        /// If there are coins to take: the coins that the player has, and the function that pays page.number more.
        /// Without `take` the window can be closed at any time.
        int coins = 0;
        std::function<void()> take;
    };
    void Show(Page newPage);

    /// Does nothing in the window with the treasure, which only a touch can take.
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
    Engine::Ref<MetaScreenStatisticsContainer> coins; // counter; only in the window with the treasure
    std::string appearSound, crowdSound;              // crowdSound is played while the avatars appear
    Page page;
    float shownNumber = 0;
    Engine::Sequence appearance;
    Modules::Sound::SoundHandle crowdNoise;
    Base::Connection click;
};

/// Screen with all islands, the player and the visible opponents.
class TropicalQuestEventScreen final : public BaseFrame {
public:
    enum class Mode { Info, WonStage, LostCompetition, WonCompetition, AfterWonCompetition, AfterLoseCompetition };

    /// Shows the state of the competition. After a level, animates how some opponents drop out and the others jump on.
    void Setup(Mode mode, CompetitionController& competition, std::function<std::string()> timeLeft);
    Base::Signal<> InfoPressed;
    /// Raised when the player has reached the treasure. The screen stays until it is closed from outside.
    Base::Signal<> AllAnimationsFinished;

    /// The back button is left to the frames below. Only the buttons of this screen close it.
    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override;

private:
    TropicalQuestEventsScreenIsland& IslandAt(int number) const;
    /// Puts avatars on an island. The last `dropping` of the `visible` ones stand where they are about to drop out.
    void Place(int island, int visible, int dropping, bool hasPlayer);
    int RemainingPlayers() const;
    /// Shows how many players are left: `others` and the player.
    void ShowPlayers(float others);
    Engine::Routine PlayStage(Mode mode, int island, int visible, int dropping, int stages);
    Engine::Tween Jump(Engine::SceneObject& avatar, Base::Vector3 target, float delay) const;
    Engine::Routine PlayTutorial();
    void EndTutorial();
    void ShowIslandTooltip(std::size_t island);
    void Exit();
    void OnAnimationFinish();

    std::vector<Engine::Ref<TropicalQuestEventsScreenIsland>> islands; // from the first stage to the treasure
    Engine::Ref<Engine::SceneObject> avatarsRoot;
    Engine::Ref<IslandAvatar> opponentAvatar, playerAvatar; // templates
    Engine::Ref<Engine::Text> statusDescriptionText, statusDescriptionTextSmall, currentLevelText, currentPlayersText;
    Engine::Ref<LiveText> timer;
    Engine::Ref<Engine::Button> backButton, infoButton, tapToContinueButton;
    Engine::Ref<TextTooltip> tooltip;
    std::vector<Engine::Ref<Modules::General::TutorialStepOverlay>> tutorialSteps; // each highlights its islands
    Engine::Ref<Engine::Image> tutorialsBack; // dimming behind the highlighted islands
    Engine::Ref<Engine::Image> treasure;
    std::shared_ptr<Engine::Sprite> closedTreasure, openTreasure;
    Engine::Ref<Engine::SceneObject> title;
    std::vector<Engine::Ref<Engine::SceneObject>> parts; // hidden after a defeat, and at the treasure
    Engine::Ref<Engine::SceneObject> backSmall;          // only visible after a defeat

    std::vector<Engine::Ref<IslandAvatar>> avatars;
    Engine::Ref<IslandAvatar> player;
    int opponents = 0, initialOpponents = 0;
    int currentIsland = -1; // the player's; -1 = islands show no tooltips when they are touched
    bool isInTutorial = false;
    float shownOthers = 0; // number of opponents in the counter, which also counts the player
    Engine::Sequence stageAnimation;
    Base::Connections clicks;
};

} // namespace Dodi
