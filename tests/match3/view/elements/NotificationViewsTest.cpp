/*
 * Checks the short texts that rise from the board and the tickets on chips. The notifications come
 * either from a registered event or directly from PlaceNotification, and the tests read them back
 * as one string while time passes. An empty string thus means that nothing is shown any more.
 */
#include "match3/view/elements/NotificationViews.h"

#include "engine/text/Text.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/events/Vantorre.h"
#include "tests/match3/view/ElementsOnScreen.h"

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

struct NotificationViewsTest : ElementsOnScreen {
    /// Returns the texts of all notifications, each followed by a blank.
    std::string Shown() {
        std::string shown;
        for (const auto* notification : view.Object().GetAllBelow<NotificationView>())
            for (const auto* text : notification->Object().GetAllBelow<Engine::Text>()) shown += text->GetText() + " ";
        return shown;
    }
    // Looks at the active state, so the ticket object has to exist in the view even while it is
    // hidden.
    bool HasTicket(int x, int y) { return ViewAt(x, y)->Object().FindDescendant("Ticket")->IsActive(); }
};

TEST_F(NotificationViewsTest, GainsRiseFromTheBoardAndFade) {
    Open("r = chip red\nb = chip blue\nboard\nrbrb\nbrbr\n");
    // Has to be registered before the hits. On this board (0, 0) is blue and (1, 0) is red, so
    // only the second hit counts.
    Action(std::make_shared<RegisterEventNotificationObjectCommand>(
        EventNotificationType::Destroyed, std::make_shared<ChipCellObjectData>(ColorEnum::Red)));
    Play(0.2);
    Hit(0, 0);
    Play(0.1);
    EXPECT_EQ(Shown(), "") << "only red chips may show a notification";
    Hit(1, 0);
    Play(0.4);
    EXPECT_EQ(Shown(), "1 ");
    Play(1.5);
    EXPECT_EQ(Shown(), "");
}

TEST_F(NotificationViewsTest, PointsOfALightningStayWhileItCounts) {
    Open("r = chip red\nb = chip blue\nboard\nrbrb\nbrbr\n");
    Play(0.2);
    const auto addNotification = [&](int points, bool isAllAtOnce) {
        return static_cast<IPvpEventNotificationCellObject*>(
            PlaceNotification(At(0, 0), PvpEventNotificationCellObjectData(points, isAllAtOnce)));
    };
    auto* counting = addNotification(1, false);
    Play(1.5);
    // The notification is still there after 1.5 seconds because nobody has ended it, and 1 + 2 = 3
    // appears without waiting.
    counting->AddPoints(2);
    EXPECT_EQ(Shown(), "3 ");
    counting->Die();
    Play(1.5);
    addNotification(100, true);
    Play(0.5);
    // Half a second has 30 sixtieths, and 1 + 2 x 30 = 61. After 0.9 seconds the count would pass
    // 100, but has to stop there.
    EXPECT_EQ(Shown(), "61 ") << "the number has to rise by two each sixtieth of a second";
    Play(0.4);
    EXPECT_EQ(Shown(), "100 ");
    Play(0.5);
    EXPECT_EQ(Shown(), "100 ");
    Play(1.5);
    EXPECT_EQ(Shown(), "");
}

TEST_F(NotificationViewsTest, ChipsShowTheirTickets) {
    Open("r = chip red\nb = chip blue\nboard\nrbrb\nbrbr\n");
    Play(0.2);
    EXPECT_FALSE(HasTicket(0, 0));
    At(0, 0).FindTopObject()->GetComponent<IVantorreTicketCellObjectComponent>()->Activate();
    // Activating the component in the rules must show the ticket at once, without a frame in
    // between.
    EXPECT_TRUE(HasTicket(0, 0));
    EXPECT_FALSE(HasTicket(1, 0));
}

} // namespace
