#pragma once

#include "developer/MergeCheats.h"
#include "engine/scene/Ref.h"
#include "engine/time/OwnRoutine.h"
#include "match3/tools/DeveloperTools.h"
#include "match3/tools/ToolWindow.h"
#include "meta/quests/QuestTaskData.h"
#include "sdk/notifications/NotificationData.h"

namespace Dodi {
class FeatureController;
class MainManager;
} // namespace Dodi

/// Panel for developers in the whole game: cheats for levels, a clock that can be moved, all features, levels, crafts
/// and merge boards, and the log.
class DeveloperPanel final {
public:
    /// Returns true if this run of the game has cheats or a log.
    static bool IsWanted();
    explicit DeveloperPanel(Dodi::MainManager& game);

private:
    using Button = Puzzle::Match3::ToolWindow::Button;
    using Page = std::function<void()>;

    /// Shows a page, and fills it again whenever the panel is opened.
    void Open(Page newPage);
    /// Returns a button that opens another page of the panel.
    Button PageButton(const std::string& name, void (DeveloperPanel::*fill)());
    /// Returns a button that closes the panel before it acts, so that the developer sees the effect.
    Button ActionButton(const std::string& name, std::function<void()> action);
    /// Entry of a list of levels, rooms or boards.
    struct Choice {
        std::string name;
        std::function<void()> play;
    };
    /// Adds a list whose entries can be played. The game always returns home before it plays one. Marks the last
    /// choice, also after a restart of the game; before the first choice, marks `defaultChoice` or the first entry.
    /// `needNoneVariant` adds the entry "<None>", which only returns home.
    void AddChoices(const std::string& list, std::vector<Choice> choices, const std::string& defaultChoice = {},
                    bool needNoneVariant = false);
    /// Adds a list that only selects something. `onSelect` is called with the marked entry when the list is shown, and
    /// again after each choice. It isn't called if the last choice is no longer in the list.
    void AddVariants(const std::string& list, const std::vector<std::string>& variants,
                     const std::function<void(const std::string&)>& onSelect);

    void FillMenu();
    void FillFeatures();
    void FillFeature(Dodi::FeatureController& feature);
    void FillLevels();
    void PlayLevel(const std::string& uid);
    void FillRooms();
    void FillCrafts();
    /// Lists what can be made in a craft. The selected entry is loaded at once, and played with the button "Start".
    void FillCraft(Dodi::QuonEnumGames kind);
    void Preload(const Dodi::QuestActionData& action);
    void FillBoards();
    void FillServices();
    void ShowLog();
    Engine::Routine WatchDownloads();

    Dodi::MainManager& game;
    Puzzle::Match3::DeveloperTools levelTools;
    Puzzle::Match3::ToolWindow menu, log;
    Page page;
    MergeCheats mergeCheats;
    std::vector<Modules::General::NotificationData> reminders; // test notifications
    Base::Connection reminding;
    Engine::Ref<Engine::SceneObject> downloadIndicator; // visible while something is downloaded
    Dodi::QuestActionData craft;                        // preloaded; without an EnvironmentId there is none
    Engine::OwnRoutine watchingDownloads, returningHome;
    Base::Connections events;
    Base::Connection levelReplacement; // replaces the level that starts next; see PlayLevel()
};
