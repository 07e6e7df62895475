#pragma once

#include "app/economy/BoostersManager.h"
#include "engine/app/Completion.h"
#include "engine/time/OwnRoutine.h"
#include "engine/time/RoutineOf.h"
#include "ui/frames/InputManager.h"

#include <optional>
#include <set>

namespace Dodi {

class Home;
class IEnterMetaHandler;
class MainManager;
enum class GameState;
enum class Shown;

/// Greets the player who comes home. Shows one after the other what they won, what that brings to events, what is new,
/// and tutorials, until the player may look around.
class MetaEntry final {
public:
    MetaEntry(MainManager& game, Home& home) : game(game), home(home) {}
    MetaEntry(const MetaEntry&) = delete;

    void Begin(GameState from);
    bool IsShowing() const { return running.IsRunning() && !IsLookingAround(); }
    /// True when everything was shown, or while the player does something that a feature has led them to.
    bool IsLookingAround() const { return phase == Phase::LookingAround; }
    /// Shows the steps that features keep for the very end, and then calls `done`. Used when the player leaves another
    /// window. If something is being shown already, only calls `done`.
    void OfferExtraSteps(std::function<void()> done = {});
    /// True during the first part, in which the player sees rewards and news.
    bool IsSettling() const { return running.IsRunning() && phase == Phase::Settling; }
    /// Lets the player use what a feature has led them to, before everything was shown.
    void Unlock() { inputLock.reset(); }
    /// Number of features that have shown something during this visit.
    int ShownFeatures() const { return shownFeatures; }

private:
    /// Settling: rewards and news are shown. Leading: tutorials and last steps follow. LookingAround: the player may
    /// act.
    enum class Phase : std::uint8_t { Settling, Leading, LookingAround };
    using Done = Engine::Completion<Shown>;
    Engine::Routine Run(GameState from);
    bool IsAtHome() const;
    Engine::Routine ShowWinnings();
    Engine::Routine ShowNews(GameState from);
    /// Tells features that everything has been shown.
    void EnterFreeroam(GameState from);
    /// True while a window or a text at home can be seen, or is about to appear.
    bool IsAnythingShown() const;
    /// Waits until what a feature still shows after its turn has disappeared. The next window would hide it: texts,
    /// things that fly out of a closing window, the celebration of a purchase.
    Engine::Routine WaitUntilNothingIsShown();
    Engine::Routine PayReward();
    /// Calls EnterMeta() of each feature, once per visit, including features that are activated later.
    void NotifyFeatures(GameState from);
    /// Activates the features whose content has to be downloaded first. Runs beside everything else.
    Engine::Routine ActivateLateFeatures();
    Engine::Routine PlayEndLevelAnimations(bool isMoreToCome);
    /// True if windows or tutorials will follow the animations of the last level. The input stays locked until then.
    bool IsAnythingInteresting() const;
    /// Waits until the player has finished what a feature has led them to, and is free at home.
    Engine::Routine WaitForPlayer();
    /// Lets features show their windows. Returns false if one has led the player away, to a level or a shop.
    Engine::RoutineOf<bool> ShowFeatures(GameState from);
    /// Calls `show` of one feature after the other, until enough of them have shown something. `kind` is for the log.
    template <class Handler>
    Engine::RoutineOf<bool> RunChain(std::string kind, std::function<void(Handler&, Done)> show);
    /// Returns the booster that the last level has introduced, or null.
    const BoosterSettings<InGameBoosterType>* NewBooster() const;
    Engine::Routine ShowNewBooster();
    Engine::Routine ShowExtraSteps();
    void Lock(InputManager::LockLevel level);

    MainManager& game;
    Home& home;
    std::optional<InputLock> inputLock;
    Engine::OwnRoutine running, offering, activating; // Run(), OfferExtraSteps(), ActivateLateFeatures()
    std::set<const IEnterMetaHandler*> notifiedFeatures;
    int shownFeatures = 0;
    Phase phase = Phase::Settling;
};

} // namespace Dodi
