#pragma once

#include "app/analytics/Analytics.h"
#include "app/economy/RewardEnroller.h"
#include "app/features/ControllerConfig.h"
#include "app/features/EventTimes.h"
#include "app/features/FeatureController.h"
#include "app/features/Hooks.h"
#include "app/shop/Segments.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "app/time/TimeCheckManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/net/Web.h"
#include "engine/time/Clock.h"
#include "meta/MainManager.h"

namespace Dodi {

/// What the designer asks about the player. A condition that cannot be read does not hold.
bool Holds(const MainManager& game, const FeatureController& asking, const std::string& condition);

void HideWindows(const MainManager& game, const std::vector<std::string>& names);

/// What most features have: the game, their config and their record in the save. They are on for as long as they are
/// needed. One that several kinds of events derive from is given the record of each.
template <class Config, class Save = void>
class GameFeature;

template <class Config>
class GameFeature<Config, void> : public FeatureController {
public:
    GameFeature(std::string_view className, MainManager& game, const Config& config)
        : FeatureController(className, config), game(game), config(config) {
        events += game.time.TimeUpdated.Subscribe([this] {
            if (Activated()) EndWhatIsFromFuture();
        });
        events += game.storage.Formatting.Subscribe([this] {
            if (Activated()) Lengths().Follow(FeatureName(), RunningEvents(), this->game.now());
        });
    }

    /// After each change of its record.
    virtual void MarkForSaving() const {}

protected:
    virtual bool IsNeedToBeActive() const { return (IsEnabled() && IsAvailableByLevel()) || CheatActivated(); }
    /// Looks at what the save has of it, before that is asked.
    virtual void Resume() {}
    /// What the player is in and ends by itself. Whatever was begun while the clock was ahead is ended now.
    virtual std::vector<RunningEvent> RunningEvents() { return {}; }
    /// It comes on, and goes off.
    virtual void Begin() {}
    virtual void End() {}
    /// Its windows, which go with it. They are asked for before its `End`, which also ends the story that they tell, or
    /// the next one would open as one closes.
    virtual std::vector<std::string> Windows() const { return {}; }

    void Activate(Outcome done) final {
        EndWhatIsFromFuture();
        Resume();
        const bool isNeeded = IsNeedToBeActive();
        if (isNeeded) Begin();
        done(isNeeded);
    }
    void Deactivate(Outcome done, bool isForced) final {
        const bool isOver = isForced || !IsNeedToBeActive();
        if (isOver) {
            const std::vector<std::string> windows = Windows();
            End();
            HideWindows(game, windows);
        }
        done(isOver);
    }

    /// Developers may begin an event whenever they like.
    EventWindow OrAnyTime(const EventWindow& scheduled) const {
        return CheatActivated() ? scheduled.AtAnyTime(game.now()) : scheduled;
    }

    bool Holds(const std::string& condition) const { return Dodi::Holds(game, *this, condition); }
    /// The first of them whose condition holds, or null.
    template <class Segment>
    const Segment* FirstSegment(const std::vector<Segment>& segments) const {
        return Dodi::FirstSegment(segments, [this](const Segment& one) { return Holds(one.Condition); });
    }

    /// With the level and the quest that the player is at.
    void Tell(const std::string& event, const std::vector<std::pair<const char*, Engine::Json>>& values = {},
              const EventHead& head = {.uid = false}) const {
        game.analytics.SendEvent(event, game.analytics.With(values, head));
    }

    MainManager& game;
    const Config& config;

private:
    void EndWhatIsFromFuture() {
        if (Lengths().EndWhatIsFromFuture(FeatureName(), RunningEvents(), game.now())) MarkForSaving();
    }
    EventLengthsStorage& Lengths() const { return game.storage.template GetOrCreateItem<EventLengthsStorage>(); }

    Base::Connections events;
};

template <class Config, class Save>
class GameFeature : public GameFeature<Config> {
public:
    GameFeature(std::string_view className, MainManager& game, const Config& config)
        : GameFeature(className, game, config, game.storage.GetOrCreateItem<Save>()) {}
    GameFeature(std::string_view className, MainManager& game, const Config& config, Save& save)
        : GameFeature<Config>(className, game, config), save(save) {}

    void MarkForSaving() const override { this->game.storage.MarkForSaving(save); }

protected:
    Save& save;
};

} // namespace Dodi
