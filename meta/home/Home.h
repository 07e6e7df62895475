#pragma once

#include "engine/scene/Ref.h"
#include "engine/time/Routine.h"
#include "meta/home/RoomCoins.h"
#include "meta/home/TutorialsDriver.h"
#include "meta/screens/MetaScreen.h"
#include "rooms/RoomHost.h"
#include "rooms/boxes/UnpackingAction.h"
#include "rooms/finaleffect/RoomObjectsFinalEffect.h"
#include "rooms/room/RoomObjectSlot.h"
#include "ui/frames/InputManager.h"

namespace Puzzle::Match3 {
enum class LevelType : std::int32_t;
}

namespace Dodi {

class LevelBriefingWindow;
class LoadingTask;
class MainManager;
class RoomManager;
enum class GameState;
enum class RoomType : std::int32_t;
struct Quest;
struct RewardInfo;

/// One stay at home: the player sees his room, spends his stars there and goes on to the next level.
class Home final : RoomHost {
public:
    explicit Home(MainManager& game);
    Home(const Home&) = delete;
    ~Home() override;

    /// Shows the room and the screen over it.
    Engine::Routine Prepare(LoadingTask& loading);
    /// The thing for which the player was in a craft, until it begins to appear.
    Engine::Routine BringWhatWasMade();
    /// The player sees it. What he has won in a level is handed over.
    void Enter(GameState from);
    /// Windows and animations follow each other until the player may look around.
    bool IsRewardsChainShowing() const { return entering.IsRunning(); }
    /// So many features have shown something since the player came home.
    int ShownFeatures() const { return shownFeatures; }

    /// Null until it is there.
    MetaScreen* Screen() const { return screen.Get(); }

    void ShowQuestsWindow(std::function<void()> roomFinished = {});
    void StartLevel();
    /// Another one is next.
    void RefreshLevel();
    /// The room alone is seen, until the screen comes back.
    void HideScreen(MetaScreenState reason);
    void ShowScreen();

private:
    // --- asked by the room
    IRoomSoundManager* Sounds() override;
    void PlayVoiceOver(VoiceOver voice) override;
    bool IsRoomCompleted() override;
    bool IsDesigning() override;
    void SetInputEnabled(const Engine::Component& holder, bool enabled) override;
    void GetSlotResources(const std::string& textureName, int count, const std::string& dataKey,
                          const CraftResults& onLoaded) override;
    void UnloadTextures(const std::string& textureName, int count) override;

    Engine::Routine RunEntry(GameState from);
    /// While the player arrives.
    void LockEntry(InputManager::LockLevel level);
    Engine::Routine PlayEndLevelAnimations();
    Engine::Routine ShowFeatures(GameState from);
    Engine::Routine ShowNewBooster();
    void PlayLevel() const;
    void ShowBoosterTutorial(LevelBriefingWindow& window);
    void TellOfLevel(const char* event) const;
    void AskWhetherToQuit() const;
    void ShowLivesWindow();

    void RefreshCounters();
    void RefreshTasks();
    void RefreshLives();
    void RefreshMultiplier();
    void RefreshState();
    void RefreshTutorial();
    void StartQuest(const Quest& quest);
    void BeginQuest(const Quest& quest);
    /// The task that a film does.
    void WatchFilm();
    void ShowEarnStars(bool hasAsked);
    /// Brings its things into the room. Several may be on their way.
    void CompleteQuest(const Quest& quest);
    void ThingIsThere(const RoomObjectSlot& slot);
    void QuestIsOver();
    /// The player unpacks the things of a quest himself.
    void StartBox(const Quest& quest);
    Engine::Routine FinishRoom();
    void OpenNextRoom();
    std::vector<RewardInfo> RoomReward() const;
    Engine::Routine AddTabs(LoadingTask& loading);
    /// False, and says why in the log, when it is not there.
    bool ShowRoom(RoomType room, bool isPreview = false);
    void ShowWords(const std::string& frameType, const std::string& term = {}) const;
    void RefreshLocations() const;
    /// Shows once more how another room was renovated.
    void PreviewRoom(RoomType room);
    void EndPreview();

    MainManager& game;
    Engine::Ref<RoomManager> rooms;
    Engine::Ref<MetaScreen> screen;
    MetaScreenTutorialsDriver tutorials{game};
    Engine::RoutineHandle entering, finishing, ticking;
    Base::Connections events, windowEvents;
    Base::Connection roomClicks;
    bool isNewRoom = false;
    int slotsToCome = 0, shownFeatures = 0;
    bool isSettling = false;             // he has come home, and is shown what is new
    std::vector<std::string> seenQuests; // when the player last looked at his tasks
    std::string shownLevel;              // whose difficulty the screen shows
    Puzzle::Match3::DifficultyType difficulty{};
    Puzzle::Match3::LevelType levelType{};
    std::unique_ptr<UnpackingAction> unpacking;
    RoomObjectsFinalEffectManager finalEffect;
    RoomCoins coins;
};

} // namespace Dodi
