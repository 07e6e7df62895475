#pragma once

#include "app/economy/BoostersManager.h"
#include "engine/app/Completion.h"
#include "engine/time/OwnRoutine.h"
#include "engine/time/RoutineOf.h"
#include "ui/frames/InputManager.h"

#include <set>

namespace Dodi {

class Home;
class IEnterMetaHandler;
class MainManager;
enum class GameState;
enum class Shown;

/// What is shown when the player comes home, one after the other, until he may look around: what he has won, what that
/// brings to events, what is new, and what he has to learn.
class MetaEntry final {
public:
    MetaEntry(MainManager& game, Home& home) : game(game), home(home) {}
    MetaEntry(const MetaEntry&) = delete;
    ~MetaEntry();

    void Begin(GameState from);
    bool IsShowing() const { return running.IsRunning() && !IsLookingAround(); }
    /// Nothing else is shown, or a feature has led him to something that he does first.
    bool IsLookingAround() const { return phase == Phase::LookingAround; }
    /// What features have kept for the end of it, when the player goes on in another way.
    void OfferExtraSteps(std::function<void()> done = {});
    /// First the player sees what he has won and what is new.
    bool IsSettling() const { return running.IsRunning() && phase == Phase::Settling; }
    /// So many features have shown something since he came home.
    int ShownFeatures() const { return shownFeatures; }

private:
    /// He sees what he has won and what is new, he is led on, or nobody wants anything of him.
    enum class Phase : std::uint8_t { Settling, Leading, LookingAround };
    using Turn = Engine::Completion<Shown>;
    Engine::Routine Run(GameState from);
    bool IsHere() const;
    Engine::Routine ShowWhatWasWon();
    Engine::Routine ShowNews(GameState from);
    /// Nobody shows him anything any more.
    void EnterFreeroam(GameState from);
    Engine::Routine PayReward();
    /// Each of them once, also when it comes on later.
    void TellFeatures(GameState from);
    /// What has to be downloaded first comes on beside all else, as soon as it is there.
    Engine::Routine BringLateFeatures();
    Engine::Routine PlayEndLevelAnimations(bool isMoreToCome);
    /// Something will be shown or taught after what the level has brought: until then he touches nothing.
    bool IsAnythingInteresting() const;
    /// Until he has done what a feature has led him to, and looks around at home.
    Engine::Routine WaitForPlayer();
    /// False when one of them has led the player on, to a level or a shop.
    Engine::RoutineOf<bool> ShowFeatures(GameState from);
    /// Until enough have shown something.
    template <class Handler>
    Engine::RoutineOf<bool> RunChain(std::string kind, std::function<void(Handler&, Turn)> show);
    /// The one that the last level has introduced; null when there is none.
    const BoosterSettings<InGameBoosterType>* NewBooster() const;
    Engine::Routine ShowNewBooster();
    Engine::Routine ShowExtraSteps();
    void Lock(InputManager::LockLevel level);

    MainManager& game;
    Home& home;
    Engine::OwnRoutine running, offering, arriving;
    std::set<const IEnterMetaHandler*> toldFeatures;
    int shownFeatures = 0;
    Phase phase = Phase::Settling;
};

} // namespace Dodi
