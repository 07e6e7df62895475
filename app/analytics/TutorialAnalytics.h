#pragma once

#include "app/analytics/Analytics.h"
#include "base/EnumNames.h"
#include "online/configs/FeatureConfig.h"

#include <map>

namespace Dodi {

enum class TutorialEventSource : std::int32_t { QuonMeta, Match3, Minigame };
ENUM_NAMES(TutorialEventSource, QuonMeta, Match3, Minigame);

/// Where the player has to be for an event to count.
struct TutorialContextData {
    std::string RoomId;
    bool RoomCanBeNull = false, AnyRoom = false;
    std::int32_t Match3LevelNumber = 0;
    bool AnyMatch3Level = false;
    std::string MinigameId, MinigameModificationId; // without the second one: any modification
    bool AnyMinigame = false;

    bool Matches(const TutorialContextData& current) const;
    void Describe(Base::Fields& f);
};

struct TutorialEventData {
    TutorialEventSource EventSource = TutorialEventSource::QuonMeta;
    std::string EventId, AnalyticEvent;   // name of the game's event; name of the tutorial step
    std::int32_t MaxEventsPerSession = 0; // counted anew at each place; 0 = no limit

    void Describe(Base::Fields& f);
};

struct TutorialEventsGroup {
    std::string Description; // for designers
    TutorialContextData Context;
    std::vector<TutorialEventData> Events;

    void Describe(Base::Fields& f) { FIELDS(f, Description, Context, Events); }
};

/// Events of the game that are also steps of the tutorial.
class TutorialEventsConfig final : public ZephOnline::RemoteConfigWithInstance<TutorialEventsConfig> {
public:
    std::vector<TutorialEventsGroup> Events;
    std::string AnalyticEventTemplate; // the steps are sent to the services of this event

    void Describe(Base::Fields& f) override;
};

/// Reports how far new players get: certain events at certain places of the game are also sent as steps of the
/// tutorial.
class TutorialAnalytics {
public:
    TutorialAnalytics(Analytics& analytics, const TutorialEventsConfig& config);

    void SetRoomType(std::string roomType);
    void SetMatch3(int levelNumber);
    void SetMinigame(const std::string& id, const std::string& modificationId);
    void ResetMinigameAndMatch3();

private:
    void OnContextChanged();
    void ProcessEvent(TutorialEventSource source, const std::string& eventId);

    Analytics& analytics;
    const TutorialEventsConfig& config;
    TutorialContextData current;
    std::map<std::pair<TutorialEventSource, std::string>, TutorialEventData> events; // that count at this place
    std::map<std::string, int> sentCounts;                                           // how often, at this place
    Base::Connections subscriptions;
};

} // namespace Dodi
