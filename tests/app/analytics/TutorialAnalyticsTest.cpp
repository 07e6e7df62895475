/*
 * Checks which step events TutorialAnalytics adds to the events that a configuration lists. The
 * test sets the room and the craft, sends events through Analytics and collects the steps from its
 * Sent signal. Changing the room or the craft selects the steps anew, so the order of these calls
 * and the events matters.
 */
#include "app/analytics/TutorialAnalytics.h"

#include "engine/app/Device.h"
#include "tests/TestApplication.h"

using namespace Dodi;
using Engine::Json;

TEST(TutorialAnalytics, ListedEventsAreAlsoSentAsSteps) {
    TestApplication app;
    app.device.mediaMuted = true;
    TutorialEventsConfig config;
    // The 2 allows step_clay twice in a visit. The name screws_drill_finished_3 stands for the
    // event screws_drill_finished with a drill_counter of 3.
    config.Events = {{"a craft",
                      {.RoomId = "Kitchen", .AnyMatch3Level = true, .MinigameId = "Pottery"},
                      {{TutorialEventSource::Minigame, "clay", "step_clay", 2},
                       {TutorialEventSource::Minigame, "screws_drill_finished_3", "step_drill"}}},
                     {"before there is a room",
                      {.RoomCanBeNull = true, .Match3LevelNumber = 0},
                      {{TutorialEventSource::QuonMeta, "clay", "step_none"}}}};
    Analytics analytics;
    TutorialAnalytics tutorial(analytics, config);
    std::string steps, lastEvent;
    const auto connection = analytics.Sent.Subscribe([&](const std::string& name, const Json& values) {
        // Each event overwrites the name, so it ends as that of the event itself only if the steps
        // came before.
        lastEvent = name;
        if (!name.starts_with("step")) return;
        steps += name + " ";
        EXPECT_FALSE(values["sound_enabled"].Bool());
    });
    // Sends an event: of the home screen if it has no values, else of a craft. Returns the steps sent with it.
    const auto stepsOf = [&](const std::string& event, const Json& values) {
        if (values.Members().empty())
            analytics.SendMetaEvent(event, values);
        else
            analytics.SendMinigameEvent(event, values);
        EXPECT_EQ(lastEvent, event) << "the steps of an event must be sent before the event itself";
        return std::exchange(steps, "");
    };
    const Json craft = Json::Object({{"minigame_id", "pottery"}, {"drill_counter", 3}}), noValues = Json::Object({});

    EXPECT_EQ(stepsOf("clay", noValues), "step_none ");
    tutorial.SetRoomType("Kitchen");
    // The second entry no longer applies because there is a room, and the first does not apply yet
    // because no craft is set.
    EXPECT_EQ(stepsOf("clay", noValues) + stepsOf("clay", craft), "");
    // Setting the same craft again restarts the count, so the second visit also allows two steps.
    for (int visit = 0; visit < 2; ++visit) {
        tutorial.SetMinigame("pottery", "vase");
        EXPECT_EQ(stepsOf("clay", craft) + stepsOf("clay", craft) + stepsOf("clay", craft), "step_clay step_clay ");
        EXPECT_EQ(stepsOf("clay", noValues), "") << "an event of the home screen must be no step of a craft";
        EXPECT_EQ(stepsOf("screws_drill_finished", craft), "step_drill ");
    }
    // Without this call both step_clay would be used up, and the next check could not show that
    // the old steps still count.
    tutorial.SetMinigame("pottery", "vase");
    config.Events = {}; // new steps from the server count from the next change of the room, craft or level
    EXPECT_EQ(stepsOf("clay", craft), "step_clay ");
    tutorial.SetMinigame("pottery", "vase");
    EXPECT_EQ(stepsOf("clay", craft), "");
}
