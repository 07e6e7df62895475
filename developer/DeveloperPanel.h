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

/// What developers find in the whole game: the cheats of levels, a clock that they can turn, all features, levels,
/// crafts and merge boards, and the log.
class DeveloperPanel final {
public:
    /// In this build, as it was started.
    static bool IsWanted();
    explicit DeveloperPanel(Dodi::MainManager& game);

private:
    using Button = Puzzle::Match3::ToolWindow::Button;
    using Page = std::function<void()>;

    /// Fills the panel, now and whenever it is opened again.
    void Open(Page newPage);
    Button To(const std::string& name, void (DeveloperPanel::*fill)());
    /// Closes the panel, too: the developer wants to see what it does.
    Button Act(const std::string& name, std::function<void()> act);
    /// Something to play in a list, in which the last choice is marked, also at the next start; before there was one,
    /// the usual one or else the first. First he goes home. With "<None>", which comes last, he stays there.
    struct Choice {
        std::string name;
        std::function<void()> play;
    };
    void AddChoices(const std::string& list, std::vector<Choice> choices, const std::string& usual = {},
                    bool needNoneVariant = false);
    /// A list whose last choice is told of as soon as it is seen, as each later one is; nothing is played. One that is
    /// no longer there is not.
    void AddVariants(const std::string& list, const std::vector<std::string>& variants,
                     const std::function<void(const std::string&)>& onSelect);

    void FillMenu();
    void FillFeatures();
    void FillFeature(Dodi::FeatureController& feature);
    void FillLevels();
    void PlayLevel(const std::string& uid);
    void FillRooms();
    void FillCrafts();
    /// The things that can be made there. What is chosen is loaded already, and played when he wants.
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
    std::vector<Modules::General::NotificationData> reminders; // to try out
    Base::Connection reminding;
    Engine::Ref<Engine::SceneObject> downloads;                // is seen while there are any
    Dodi::QuestActionData craft;                               // is loaded; without an environment there is none
    Engine::OwnRoutine watching, going;
    Base::Connections events;
    Base::Connection otherLevel;
};
