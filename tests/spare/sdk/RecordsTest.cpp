/*
 * Tests two small helpers: a list of test data types that keeps each type once, in the form of
 * type names, and a function that subscribes one object to several events by its overloads of
 * OnHandleEventAsync().
 */
#include "sdk/abtests/AbTestRecords.h"
#include "sdk/sound/ChangeSoundStateEvent.h"
#include "sdk/store/Store.h"
#include "spare/sdk/abtests/RequiredAbDataStorage.h"
#include "spare/sdk/services/EventSubscriber.h"

#include <gtest/gtest.h>

using namespace Modules;

TEST(RequiredAbDataStorage, ListsEachRecordOnce) {
    General::RequiredAbDataStorage required;
    for (int i = 0; i < 2; ++i) required.AddTestData<General::SamplingAbTestData>();
    required.AddTestData<General::RemoteAvailabilityAbTestData>();
    EXPECT_EQ(required.GetAllTestDataTypes().size(), 2);
    required.RemoveTestData<General::SamplingAbTestData>();
    // Front is the remote record because the sampling one, added first, was removed.
    EXPECT_EQ(required.GetAllTestDataTypes().front(), "Modules::General::RemoteAvailabilityAbTestData");
}

TEST(EventSubscriber, ReceivesAllItsEvents) {
    struct Radio {
        std::string received;
        void OnHandleEventAsync(const General::ChangeSoundStateEvent& event) { received += event.Reason; }
        void OnHandleEventAsync(const General::PurchasesListUpdated&) { received += "$"; }
    } radio;
    General::EventAggregator events;
    {
        const auto listening =
            General::AddSubscriber<General::ChangeSoundStateEvent, General::PurchasesListUpdated>(events, radio);
        // A repeated subscription is neither counted nor served twice: the total stays 2, and one
        // event adds one "$".
        const auto again = General::AddSubscriber<General::PurchasesListUpdated>(events, radio);
        EXPECT_EQ(events.SubscribersCount(), 2u);
        events.PublishEventAsync(General::PurchasesListUpdated());
        events.PublishEventAsync(General::ChangeSoundStateEvent{true, "ad"});
    }
    // Both subscriptions ended with the block, so this event must leave no second "$".
    events.PublishEventAsync(General::PurchasesListUpdated());
    EXPECT_EQ(radio.received, "$ad");
}
