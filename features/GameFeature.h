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

/// Evaluates a condition about the player, written by designers. If it cannot be parsed, logs a warning that names
/// `feature`, and returns false.
bool Holds(const MainManager& game, const FeatureController& feature, const std::string& condition);

void HideWindows(const MainManager& game, const std::vector<std::string>& names);

/// Base class of most features: holds the game, the feature's config and its record in the save. The feature is on as
/// long as IsNeedToBeActive() returns true. Classes that several kinds of events derive from pass a record of their own
/// to the constructor.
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
            if (Activated()) EventLengths().Follow(FeatureName(), RunningEvents(), this->game.now());
        });
    }

    /// Must be called after each change of the feature's record.
    virtual void MarkForSaving() const {}

protected:
    virtual bool IsNeedToBeActive() const { return (IsEnabled() && IsAvailableByLevel()) || CheatActivated(); }
    /// Brings the record up to date before IsNeedToBeActive() is asked.
    virtual void Resume() {}
    /// Returns the events that the player takes part in and that end at a fixed date. If one was begun while the
    /// device's clock was ahead, it is ended at once.
    virtual std::vector<RunningEvent> RunningEvents() { return {}; }
    /// Called when the feature is switched on, and off.
    virtual void Begin() {}
    virtual void End() {}
    /// Names of the feature's windows, which are closed after End(). End() must stop the sequence in which they open:
    /// else the closing of one would open the next. The names are asked for before End().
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

    /// Returns `scheduled`, or an event that runs now if a developer has started the feature.
    EventWindow OrAnyTime(const EventWindow& scheduled) const {
        return CheatActivated() ? scheduled.AtAnyTime(game.now()) : scheduled;
    }

    bool Holds(const std::string& condition) const { return Dodi::Holds(game, *this, condition); }
    /// Returns the first segment whose condition holds, or null.
    template <class Segment>
    const Segment* FirstSegment(const std::vector<Segment>& segments) const {
        return Dodi::FirstSegment(segments, [this](const Segment& segment) { return Holds(segment.Condition); });
    }

    /// Sends an analytics event. The player's level and quest are added to the values.
    void ReportEvent(const std::string& event, const std::vector<std::pair<const char*, Engine::Json>>& values = {},
                     const EventHead& head = {.uid = false}) const {
        game.analytics.SendEvent(event, game.analytics.WithCommonValues(values, head));
    }

    MainManager& game;
    const Config& config;

private:
    /// Ends the events that the player has begun while the device's clock was ahead.
    void EndWhatIsFromFuture() {
        if (EventLengths().EndWhatIsFromFuture(FeatureName(), RunningEvents(), game.now())) MarkForSaving();
    }
    EventLengthsStorage& EventLengths() const { return game.storage.template GetOrCreateItem<EventLengthsStorage>(); }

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
