/*
 * Plays a pottery tournament through simulated touches and time, against a manager whose answers
 * and counters the tests set and read. A test enters the craft with that manager as its parameter,
 * goes from step to step by waiting, choosing, dragging and applying, and then checks the piece,
 * the panel or the counters. The manager outlives the minigame, so leaving and entering again
 * shows whether a vase is restored from what was saved in it. Tests that need other steps or
 * ornaments change the loaded environment before they enter, because the game works with that same
 * loaded object. Fields of the manager that change during play reach the panel when OnTotalUpdated
 * is raised.
 */
#include "engine/ui/Button.h"
#include "minigames/pottery/MinigameRestorableData.h"
#include "minigames/pottery/tournament/LikesTournamentMainScreen.h"
#include "minigames/pottery/tournament/PotterPvPManager.h"
#include "tests/minigames/PotteryOnScreen.h"

using namespace QuonMinigames;
using namespace QuonMinigames::PotterPvP;

namespace {

/// Tournament with two seconds for each vase, and one glaze that costs money.
struct HardTournament final : IPotterPvPManager {
    // The counters go up once per call, so a test can tell a repeated tap from a repeated purchase
    // or use.
    int money = 0, usedItemCount = 0, timePurchaseCount = 0;
    // hasCeladon also serves as the number of owned pieces: false is given out as 0, true as 1.
    bool hasCeladon = false, isCompletionAvailable = true, hasHandles = false, hasRings = false;
    // Filled by FinishPotterPvP in the order of finishing. Its size shows whether a vase was
    // handed in twice.
    std::vector<MinigameResult> vases;
    std::set<std::string> itemsOfOtherSeasons; // not offered

    // Price and count are the same for each id, also for free items. The id decides just two
    // things: "celadon" is the one that isn't free, and ids in itemsOfOtherSeasons aren't offered.
    BuyStageItemInfo GetBuyStageItemInfo(const std::string& itemId) const override {
        return {.itemPrice = 5,
                .itemCurrentCount = hasCeladon,
                .isFree = itemId != "celadon",
                .isOffered = !itemsOfOtherSeasons.contains(itemId)};
    }
    // Ignores which item is asked for, since celadon is the one item with a price here. With money
    // at 5, the first call leaves 0 and succeeds; a second call finds 0 < 5 and returns false
    // without changing anything.
    bool TryBuyItem(const std::string&) override {
        if (money < 5) return false;
        money -= 5;
        // The assignment is also the answer: it stores true and returns it.
        return hasCeladon = true;
    }
    void ApplyElementAction(const std::string&) override { ++usedItemCount; }
    // Returns 3 for the handles until a test sets hasHandles, which keeps that step closed. 0
    // means that a step is open.
    int VasesToUnlock(StateType stage) const override {
        return stage == StateType::HandleDecoration && !hasHandles ? 3 : 0;
    }
    // The step for rings is left out unless a test sets hasRings; the other steps are played.
    bool IsPlayed(StateType stage) const override { return stage != StateType::PropsDecoration || hasRings; }
    // Short enough for a test to let the time run out: playing 1 and then 1.5 seconds already
    // exceeds it.
    int GetSculptingStartDuration() const override { return 2; }
    // The counter is raised before it is multiplied, so the first purchase returns 10 and a second
    // one would return 20.
    int TryBuySculptingAdditionalTime() override { return 10 * ++timePurchaseCount; }
    bool IsDefaultFinalGameplayStateClosing() const override { return false; }
    // While this is false, a finished vase stays in the step "Final".
    bool IsCompletionAvailable() const override { return isCompletionAvailable; }
    void FinishPotterPvP(const MinigameResult& vase) override { vases.push_back(vase); }
};

// GoogleTest builds a new fixture for each test, so every test starts with a fresh tournament: no
// money, no vases and all counters at 0.
struct TournamentTest : Potter::PotteryOnScreen {
    std::shared_ptr<HardTournament> tournament = std::make_shared<HardTournament>();

    // Looks the screen up on each call, because ComeBack() destroys the minigame and makes
    // another. A reference kept from before would point to the destroyed screen.
    LikesTournamentMainScreen& Screen() const {
        return *minigame->Panel().Object().GetBelow<LikesTournamentMainScreen>();
    }
    /// Leaves the craft, and enters it again.
    void ComeBack() {
        // The key stays down for 0.1 seconds, so that several frames can see it before it is
        // released.
        app.input.PressKey(Engine::Key::Escape);
        Play(0.1);
        app.input.ReleaseKey(Engine::Key::Escape);
        Play(0.5);
        // A failed ASSERT returns from ComeBack() but not from the test that called it.
        ASSERT_TRUE(result);
        // The old minigame has to be destroyed and its pointer cleared before the next Enter(),
        // which gets the same tournament object and so finds the state that was saved there.
        result->DestroyAction();
        minigame = nullptr;
        Enter("Tournament", {.AdditionalParams = tournament});
    }
    // Hides the method of the base class, so tests calling Apply() get the half second in which a
    // new step can settle before the button is pressed.
    void Apply() {
        Play(0.5);
        CraftOnScreen::Apply();
    }
    /// Makes a vase without shaping it, and chooses its glaze.
    void GlazeAVase() {
        // Picks glaze 1, because glaze 0 is celadon and can't be had without money. Painting isn't
        // applied here: the caller is still in that step and has to call Apply() to go on.
        Await("SculptingRawSelection");
        Apply();
        Await("Painting");
        Play(0.5);
        Choose(1);
    }
};

TEST_F(TournamentTest, TimeAndOrnamentsAreSold) {
    OpenWindow();
    Enter("Tournament", {.AdditionalParams = tournament});
    Await("SculptingRawSelection");
    Play(0.1);
    EXPECT_EQ(tournament->usedItemCount, 0) << "nothing is used before the player touches the clay";
    // Two taps on the same clay must count as one use, so usedItemCount is expected to be 1 and
    // not 2.
    for (int tap = 0; tap < 2; ++tap) Choose(1);
    EXPECT_EQ(Controller().piece->Clay(), 1);
    EXPECT_EQ(tournament->usedItemCount, 1);
    Play(1);
    TakePicture("clay");
    // Together with the second before, 2.5 seconds have passed since the clay was chosen, more
    // than the 2 that GetSculptingStartDuration() grants.
    Play(1.5);
    // Taken after the time has run out, so that the drag below is the one thing that could change
    // it.
    const auto shape = ThePot().Shape().Contour();
    Drag({PointAt(0.4f, 0.4f), PointAt(0.6f, 0.4f)});
    EXPECT_EQ(ThePot().Shape().Contour(), shape) << "after the end of the time, the clay can't be shaped";
    TakePicture("over");
    // The second click comes while the first purchase is being handled and must not buy more time.
    for (int tap = 0; tap < 2; ++tap) Click(*Screen().SculptingScreen->Object().GetBelow<Engine::Button>());
    EXPECT_EQ(tournament->timePurchaseCount, 1);
    Play(0.4); // until the cover has faded out
    // The same drag as before. With the bought 10 seconds it has to change the contour.
    Drag({PointAt(0.4f, 0.4f), PointAt(0.6f, 0.4f)});
    EXPECT_NE(ThePot().Shape().Contour(), shape);
    Apply();

    Await("Painting");
    Play(0.5);
    // With no money, TryBuyItem() returns false, so the tap must leave the vase unglazed: Glaze()
    // stays -1.
    Choose(0);
    EXPECT_EQ(Controller().piece->Glaze(), -1) << "the player can't pay for this glaze";
    EXPECT_TRUE(minigame->Panel().buttonApply->IsShown()) << "the step can end without a glaze";
    // Exactly the price, the smallest sum that is enough: 5 < 5 is false, and 0 is left.
    tournament->money = 5;
    Choose(0);
    EXPECT_EQ(Controller().piece->Glaze(), 0);
    EXPECT_EQ(tournament->money, 0);
    // Button and glaze share their index in this row. The button needs a descendant named "Price",
    // which is read without a check.
    const auto isPriceSeen = [this](int glaze) {
        const auto& button = minigame->Panel().Group(1).Button(std::size_t(glaze)).Object();
        return button.FindDescendant("Price")->IsLive();
    };
    tournament->hasCeladon = false; // the bought glaze is used up
    // Changing a field of the tournament tells nobody. This event makes the panel ask for the
    // items again.
    tournament->OnTotalUpdated.Raise();
    EXPECT_FALSE(isPriceSeen(0)) << "a glaze that is on the vase must not show a price";
    // Once another glaze is on the vase, celadon is an item that has to be bought again, so its
    // price must come back.
    Choose(1);
    EXPECT_TRUE(isPriceSeen(0));
    Play(1);
    TakePicture("glazed");
    // Here the choice comes from the manager instead of a tap, while celadon is neither owned nor
    // payable. The vase and the selected button both have to follow it.
    tournament->SelectItem(StateType::Painting, "celadon"); // as when a window of the shop closes
    tournament->OnTotalUpdated.Raise();
    EXPECT_EQ(Controller().piece->Glaze(), 0);
    EXPECT_EQ(minigame->Panel().Group(1).Selection(), 0);
}

TEST_F(TournamentTest, ClosingPlayersAreOfferedNoTime) {
    Enter("Tournament", {.AdditionalParams = tournament});
    Await("SculptingRawSelection");
    // Three seconds are more than the two that the tournament gives for shaping.
    Play(3);
    // The order matters: the craft is already closing when the button that sells time is clicked,
    // so this click must buy nothing.
    Click(*minigame->Panel().buttonClose);
    Click(*Screen().SculptingScreen->Object().GetBelow<Engine::Button>());
    Play(0.1);
    EXPECT_EQ(tournament->timePurchaseCount, 0);
}

TEST_F(TournamentTest, OffersOnlyAllowedMaterials) {
    // Set before entering, so the rows are built without these items from the start. One is a clay
    // and one a glaze, both the first of their row.
    tournament->itemsOfOtherSeasons = {"Clay_Terracot", "celadon"};
    Enter("Tournament", {.AdditionalParams = tournament});
    Await("SculptingRawSelection");
    Play(0.1);
    // Group 1 shows the clays now and the glazes in the next step. The reference holds for both,
    // and isSeen looks at whatever the row shows at the time.
    const ButtonGroup& row = minigame->Panel().Group(1);
    const auto isSeen = [&](std::size_t index) { return row.Button(index).Object().IsLive(); };
    // A hidden item keeps its place in the row, so the indices of the items after it don't shift.
    EXPECT_EQ(row.IndexOf("Clay_Terracot"), 0);
    EXPECT_FALSE(isSeen(0));
    Apply();
    Await("Painting");
    Play(0.5);
    EXPECT_FALSE(isSeen(0));
    EXPECT_TRUE(isSeen(1));
    // The items become available while the step is open. The event has to bring the button back
    // without leaving the step.
    tournament->itemsOfOtherSeasons.clear();
    tournament->OnTotalUpdated.Raise();
    EXPECT_TRUE(isSeen(0));
}

TEST_F(TournamentTest, UndoWorksWhileAnotherFingerPaints) {
    using enum StateType;
    // Load() gives the object that the game will use as well, so the borrowed brushes and the
    // shorter order of steps take effect when the tournament is entered below.
    const auto environment = app.content.Load<Potter::MinigameEnvironment>("minigames/pottery/Tournament");
    environment->Brushes = app.content.Load<Potter::MinigameEnvironment>("minigames/pottery/Vase")->Brushes;
    environment->stateOrder = {SculptingRawSelection, Firing, Painting, Brushes, Final};
    OpenWindow();
    Enter("Tournament", {.AdditionalParams = tournament});
    GlazeAVase();
    Apply();
    Await("Brushes");
    Play(0.5);
    const ButtonGroup& row = minigame->Panel().Group(1);
    // One point with a duration is a touch that rests on the vase without moving.
    Drag({PointAt(0, 0.4f)}, 0.2);
    EXPECT_FALSE(Controller().piece->IsPainted(Potter::PaintKind::Strokes)) << "without a brush, nothing is painted";
    Choose(0);
    // The button goes down and isn't released again in this test, so the stroke is still being
    // painted when the undo arrives.
    app.input.MoveMouse(PointAt(0, 0.4f));
    app.input.PressMouse();
    Play(0.2);
    ASSERT_TRUE(Controller().piece->IsPainted(Potter::PaintKind::Strokes));
    // Raised on the panel directly, because the only pointer is busy painting and can't click the
    // button.
    minigame->Panel().OnEvent.Raise({.EventType = MainPanelEvent::TypeOfEvent::ButtonRevert_Click});
    // The finger is still down during these frames. It must not start to paint again after the
    // undo.
    Play(0.2);
    EXPECT_EQ(row.Selection(), -1) << "the undo button has to take back the choice";
    EXPECT_FALSE(Controller().piece->IsPainted(Potter::PaintKind::Strokes));
}

/// The finger touches the vase while the step appears, and again in the frame in which it begins. The brush and the
/// stencil that the player has chosen are selected after that frame.
TEST_F(TournamentTest, FingerDownBeforeTheStepPaintsNothing) {
    using enum StateType;
    const auto environment = app.content.Load<Potter::MinigameEnvironment>("minigames/pottery/Tournament");
    environment->Brushes = app.content.Load<Potter::MinigameEnvironment>("minigames/pottery/Vase")->Brushes;
    // Stored in the tournament before entering, so both steps begin with a tool that is already
    // chosen and could paint at once.
    tournament->SelectItem(Brushes, environment->Brushes->BrushAssets[0].id);
    tournament->SelectItem(Stencils, environment->Stencils->StencilAssets[0].id);
    environment->stateOrder = {Painting, Brushes, Stencils, Final};
    OpenWindow();
    Enter("Tournament", {.AdditionalParams = tournament});
    Await("Painting");
    for (const char* stage : {"Brushes", "Stencils"}) {
        Apply();
        // Goes on frame by frame and stops as soon as the state has changed, at most one second
        // later. The next touch then falls into the time in which the step appears.
        for (int i = 0; i < 60 && State() != stage; ++i) Frame();
        Drag({PointAt(0, 0.4f)}, 0.1);
        Await(stage);
        Drag({PointAt(0, 0.4f)}, 0.2);
        EXPECT_FALSE(Controller().piece->IsPainted(Potter::PaintKind::Strokes)) << stage;
        EXPECT_FALSE(Controller().piece->IsPainted(Potter::PaintKind::Prints)) << stage;
    }
}

TEST_F(TournamentTest, PlayerCanGoBackAndContinueLater) {
    OpenWindow();
    Enter("Tournament", {.AdditionalParams = tournament});
    GlazeAVase();
    Apply();
    Await("Colouring");
    // This step is closed, since VasesToUnlock() returns 3 for it as long as hasHandles is false.
    Screen().StageIconClicked.Raise(StateType::HandleDecoration);
    Screen().StageIconClicked.Raise(StateType::Stencils);
    Screen().StageIconClicked.Raise(StateType::SculptingRawSelection);
    Play(0.5);
    EXPECT_EQ(State(), "Colouring") << "steps that are closed, not reached yet, or fixed by the firing can't be chosen";
    Screen().StageIconClicked.Raise(StateType::Painting);
    Await("Painting");
    Screen().UpdateSwitching(true, true);
    TakePicture("between");
    Screen().NextPressed.Raise();
    Await("Colouring");
    Play(0.5);
    Drag({PointAt(0, 0.4f)});
    ASSERT_TRUE(Controller().piece->IsPainted(Potter::PaintKind::Bands));
    Screen().PreviousPressed.Raise();
    // Follows the step back without a frame between them, so the undo arrives while Colouring is
    // being left.
    minigame->Panel().OnEvent.Raise({.EventType = MainPanelEvent::TypeOfEvent::ButtonRevert_Click});
    Await("Painting");
    EXPECT_TRUE(Controller().piece->IsPainted(Potter::PaintKind::Bands))
        << "an undo after leaving the step must change nothing";

    // Leaves in the middle of an earlier step, although a later one was reached. The player has to
    // return to Painting, with glaze 1 still on the vase.
    ComeBack();
    Await("Painting");
    EXPECT_EQ(Controller().piece->Glaze(), 1);
    const auto shape = ThePot().Shape().Contour();
    // From Painting, going back leads to the clay, which the icon refused while the vase was in
    // Colouring.
    Screen().PreviousPressed.Raise();
    Await("SculptingRawSelection");
    EXPECT_EQ(ThePot().Shape().Contour(), shape) << "the player has to find the same clay again";
}

TEST_F(TournamentTest, EarlierStageKeepsItsChoiceWhenPaintIsUndone) {
    Enter("Tournament", {.AdditionalParams = tournament});
    GlazeAVase();
    Apply();
    for (const char* stage : {"Colouring", "Stencils"}) {
        Await(stage);
        Play(0.5);
        Choose(1);
        // Stencils isn't applied, so the loop ends inside that step with its choice made.
        if (State() == "Colouring") Apply();
    }
    Screen().PreviousPressed.Raise();
    Await("Colouring");
    Play(0.5);
    Drag({PointAt(0, 0.4f)});
    GoBack(); // undoes the paint
    EXPECT_FALSE(Controller().piece->IsPainted(Potter::PaintKind::Bands));
    // The choice was made on the first visit, the paint on the second. The undo may take back just
    // what belongs to the second.
    EXPECT_EQ(minigame->Panel().Group(1).Selection(), 1);
}

TEST_F(TournamentTest, FinishedVaseWaitsForThePlayer) {
    // Holds the vase in "Final" until the test allows it to be completed.
    tournament->isCompletionAvailable = false;
    Enter("Tournament", {.AdditionalParams = tournament});
    for (const char* stage : {"SculptingRawSelection", "Painting", "Colouring", "Stencils"}) { // no handles yet
        Await(stage);
        Play(0.3);
        if (State() == "Painting") Choose(1);
        Apply();
    }
    Await("Final");
    Play(1);
    // Neither the button nor the icon may lead out of "Final". That the craft opens there again
    // after ComeBack() shows that both were ignored.
    Screen().PreviousPressed.Raise();
    Screen().StageIconClicked.Raise(StateType::Painting);
    ComeBack();
    Await("Final");
    Play(1);
    EXPECT_EQ(tournament->vases.size(), 1u) << "a finished vase must not be taken twice";
    // No event goes with this change: the waiting step has to ask IsCompletionAvailable() again by
    // itself.
    tournament->isCompletionAvailable = true;
    Play(1);
    Await("SculptingRawSelection");
    EXPECT_EQ(tournament->LoadState().vase, nullptr);
    Play(0.5);
    Screen().StageIconClicked.Raise(StateType::Stencils);
    Await("Stencils"); // open, because the last vase has come so far
}

TEST_F(TournamentTest, FlowersAndGlazeAreKeptOnReturn) {
    const auto environment = app.content.Load<Potter::MinigameEnvironment>("minigames/pottery/Tournament");
    const auto flowers = app.content.Load<Potter::MinigameEnvironment>("minigames/pottery/Vase");
    // With flowers needed, Painting has two parts: the first Apply() brings the row of flowers,
    // the second one leaves the step.
    environment->needDecors = true;
    environment->Ornaments.FinalDecors = flowers->Ornaments.FinalDecors;
    Enter("Tournament", {.AdditionalParams = tournament});
    GlazeAVase();
    // Clay and glaze may have been counted by now, so the flowers are measured from this number.
    const int used = tournament->usedItemCount;
    Apply();
    Play(0.5);
    EXPECT_EQ(tournament->usedItemCount, used) << "flowers that nobody has chosen must not be used up";
    Click(minigame->Panel().Group(2).Button(0));
    EXPECT_EQ(tournament->usedItemCount, used + 1);
    Apply();
    Await("Colouring");
    // Goes back by the icon, so that glaze and flowers have to be put on again from what was
    // stored for the vase.
    Screen().StageIconClicked.Raise(StateType::Painting);
    Await("Painting");
    Play(0.5);
    EXPECT_EQ(Controller().piece->Glaze(), 1);
    EXPECT_EQ(Controller().piece->ChosenOrnaments().decorID, 0);
    EXPECT_EQ(minigame->Panel().Group(2).Selection(), 0) << "the row of flowers has to be shown with its choice";
}

TEST_F(TournamentTest, OrnamentsFollowShapeAndGlazeOfTheVase) {
    using enum StateType;
    const auto environment = app.content.Load<Potter::MinigameEnvironment>("minigames/pottery/Tournament");
    const auto jar = app.content.Load<Potter::MinigameEnvironment>("minigames/pottery/Jar");
    // Contains the firing, so the clay can be reached again just from Painting, as backToTheClay
    // does.
    environment->stateOrder = {SculptingRawSelection, Firing,           Painting,  Decoration,
                               PropsDecoration,       HandleDecoration, Colouring, Final};
    environment->Ornaments.FinalLamps = jar->Ornaments.FinalLamps;
    // The first flag opens the handles, the second makes IsPlayed() true for the rings. Without
    // them, both steps would be missing from the order above.
    tournament->hasHandles = tournament->hasRings = true;
    OpenWindow();
    Enter("Tournament", {.AdditionalParams = tournament});
    // The name of the enum value is also the name that Await() expects. The half second lets the
    // step settle before it is touched.
    const auto goTo = [this](StateType stage) {
        Screen().StageIconClicked.Raise(stage);
        Await(Base::NameOf(stage));
        Play(0.5);
    };
    // Takes two hops, because the icon of the clay can't be chosen once the vase has been fired.
    const auto backToTheClay = [&] {
        goTo(Painting);
        Screen().PreviousPressed.Raise();
        Await("SculptingRawSelection");
    };
    // Needs a lamp on the vase: its material is read without a check.
    const auto lidColor = [this] {
        return Controller().piece->Placed().lamp->Get<Engine::MeshRenderer>()->SharedMaterial()->Color("_Color");
    };
    GlazeAVase();
    Apply();
    Await("Decoration");
    Play(0.5);
    Choose(0);
    Play(0.5);
    // The lid takes the cap material with the index of the glaze: 1 from GlazeAVase() here, and 2
    // after the glaze is changed below.
    EXPECT_EQ(lidColor(), jar->Ornaments.FinalLamps[0].capMaterials[1].color);
    Apply();
    Await("PropsDecoration");
    Play(0.5);
    Drag({PointAt(0, 0.5f)}, 0.1);
    // Uses the middle of the ring's bounds. A ring from 0.4 to 0.5 on a vase 0.9 high would give
    // 0.45 / 0.9 = 0.5, whatever the size of the vase.
    const auto heightOfRing = [this] { // as a fraction of the vase's height
        const auto& bounds = Controller().piece->Placed().props.at(0)->Get<Engine::MeshRenderer>()->mesh->GetBounds();
        return (bounds.min.y + bounds.max.y) / 2 / ThePot().Shape().Height();
    };
    const float ringHeight = heightOfRing();
    Apply();
    Await("HandleDecoration");
    Play(0.5);
    Choose(0);
    Drag({PointAt(0.15f, 0.4f)}, 0.1);
    ASSERT_EQ(Controller().piece->ChosenOrnaments().Handles.size(), 1u);
    TakePicture("whole");
    Apply();
    Await("Colouring");
    goTo(Painting);
    Choose(2);
    EXPECT_EQ(lidColor(), jar->Ornaments.FinalLamps[0].capMaterials[2].color);

    backToTheClay();
    Potter::Pot& pot = ThePot();
    // The ornaments have to be destroyed, not just hidden. They are put on again when the shape is
    // finished.
    EXPECT_TRUE(std::ranges::all_of(pot.Object().Children(), [](auto& worn) { return worn->IsDestroyed(); }))
        << "back at the clay, the pot has no ornaments";
    // Gives all rows from 1 on the same wide radius, so a handle that kept its old distance could
    // end up inside the wall.
    for (int row = 1; row <= pot.Shape().Rows(); ++row) pot.Shape().SetRadius(row, 0.6f);
    Apply();
    Await("Painting");
    // Valid for this shape only: the list is expected to be empty after the pot has been made low,
    // so this reference must not be read there.
    const Potter::HandleInfo& handle = Controller().piece->ChosenOrnaments().Handles.at(0);
    EXPECT_GE(handle.Distance, pot.RadiusAt(handle.Height)) << "handles have to follow the new wall";
    EXPECT_TRUE(Controller().piece->Placed().handles.at(0));
    EXPECT_TRUE(Controller().piece->Placed().lamp);
    backToTheClay();
    // Makes the pot so low that the handle finds no room, while the ring can still move down with
    // it.
    pot.Shape().SetHeight(0.3f);
    Apply();
    Await("Painting");
    EXPECT_TRUE(Controller().piece->ChosenOrnaments().Handles.empty()) << "a handle without room has to disappear";
    EXPECT_NEAR(heightOfRing(), ringHeight, 0.15f) << "the ring has to keep its relative height";
    Play(0.5);
    TakePicture("low");
}

TEST_F(TournamentTest, UnfinishedVaseCanGetAnotherClay) {
    using enum StateType;
    const auto environment = app.content.Load<Potter::MinigameEnvironment>("minigames/pottery/Tournament");
    // Splits clay and shaping into two steps, so the player can go back to the choice of clay with
    // a pot already begun.
    environment->stateOrder = {RawSelection, Sculpting, Firing, Painting, Final};
    OpenWindow();
    Enter("Tournament", {.AdditionalParams = tournament});
    Await("RawSelection");
    Apply();
    Await("Sculpting");
    Drag({PointAt(0.4f, 0.4f), PointAt(0.6f, 0.4f)}, 1);
    const auto shape = ThePot().Shape().Contour();
    Screen().PreviousPressed.Raise();
    Await("RawSelection");
    Play(0.5);
    // Shows the other clay on a plain pot, but the begun shape must not be lost by that: after
    // coming back and applying, it is expected again, now in clay 1.
    Choose(1);
    EXPECT_NE(ThePot().Shape().Contour(), shape) << "another clay begins with a plain pot";
    TakePicture("choice");
    ComeBack();
    Await("RawSelection");
    Apply();
    Await("Sculpting");
    EXPECT_EQ(ThePot().Shape().Contour(), shape);
    EXPECT_EQ(Controller().piece->Clay(), 1);
    TakePicture("begun");
}

TEST_F(TournamentTest, KeepsTheClayAndItsTime) {
    Enter("Tournament", {.AdditionalParams = tournament});
    Await("SculptingRawSelection");
    ComeBack(); // before the clay was touched
    EXPECT_EQ(tournament->LoadState().state, StateType::SculptingRawSelection);
    Await("SculptingRawSelection");
    // Shapes for about one of the two seconds, so that some time is left when the player leaves.
    Drag({PointAt(0.4f, 0.4f), PointAt(0.6f, 0.4f)}, 1);
    const auto shape = ThePot().Shape().Contour();
    ComeBack();
    Await("SculptingRawSelection");
    EXPECT_EQ(ThePot().Shape().Contour(), shape);
    // This second uses up the rest. If coming back gave two new seconds, one would be left and the
    // drag below would still change the shape.
    Play(1);
    Drag({PointAt(0.4f, 0.4f), PointAt(0.6f, 0.4f)});
    EXPECT_EQ(ThePot().Shape().Contour(), shape) << "entering again must not give new time";
    Apply();
    Await("Painting");
    ComeBack();
    Await("Painting");
    Screen().PreviousPressed.Raise();
    Await("SculptingRawSelection");
    // Half a second is well below the limit of two, so a clock that had started anew would let the
    // next drag through.
    Play(0.5);
    Drag({PointAt(0.4f, 0.4f), PointAt(0.6f, 0.4f)});
    EXPECT_EQ(ThePot().Shape().Contour(), shape) << "coming from another step must not give new time";
}

TEST_F(TournamentTest, FinishedVaseTurnsUntilThePlayerContinues) {
    using enum StateType;
    const auto environment = app.content.Load<Potter::MinigameEnvironment>("minigames/pottery/Tournament");
    environment->stateOrder = {SculptingRawSelection, Painting, Final};
    OpenWindow();
    // Entered without the tournament object, so this is an ordinary craft that a tap can end.
    Enter("Tournament", {.DisableWellDone = true, .DisableTapToContinue = false});
    Apply();
    Await("Painting");
    Apply();
    Await("Final");
    Play(4);
    TakePicture("final");
    // Returns the change of the table's angle while act runs. Its sign is the direction of the
    // turning.
    const auto turnDuring = [this](const std::function<void()>& act) {
        const float before = Controller().Table.Angle();
        act();
        return Controller().Table.Angle() - before;
    };
    EXPECT_GT(turnDuring([this] { Play(0.5); }), 0);
    Drag({PointAt(-0.4f, 0.5f), PointAt(0.4f, 0.5f)}, 0.25);
    // Lets a second pass after the finger has gone, so the next measurement shows the turning that
    // is left and not the drag itself.
    Play(1);
    EXPECT_LT(turnDuring([this] { Play(0.5); }), 0)
        << "the vase has to go on turning in the direction of the last drag";
    EXPECT_FALSE(result);
    // One point held for no time is a tap. The drag above must not have closed the craft, this has
    // to.
    Drag({Base::Vector2(app.screen.Size().x / 2, app.screen.Size().y * 0.15f)}, 0);
    Play(1);
    EXPECT_TRUE(result);
}

TEST_F(TournamentTest, SeveralVasesAreMadeInTurn) {
    OpenWindow();
    Enter("Tournament", {.AdditionalParams = tournament});
    // Includes the handles, although they are closed at first: they are opened during the step
    // before.
    for (const char* stage : {"SculptingRawSelection", "Painting", "Colouring", "Stencils", "HandleDecoration"}) {
        Await(stage);
        Play(0.5);
        // Made a std::string, since comparing two const char* would compare addresses and not the
        // text.
        if (stage == std::string("Stencils")) { // elsewhere the first choice will do
            tournament->hasHandles = true;
            tournament->OnTotalUpdated.Raise();
            Drag({PointAt(0, 0.4f)});
            Play(0.3);
            // The print is undone and then made again, so the vase still leaves this step with a
            // print.
            Click(*minigame->Panel().buttonBack);
            EXPECT_FALSE(Controller().piece->IsPainted(Potter::PaintKind::Prints));
            EXPECT_FALSE(minigame->Panel().IsCovered()) << "no cover may appear when a print is undone";
            Drag({PointAt(0, 0.4f)});
            EXPECT_TRUE(Controller().piece->IsPainted(Potter::PaintKind::Prints));
        }
        if (stage == std::string("Painting")) Choose(1);
        TakePicture(stage);
        Apply();
    }
    Await("Final");
    Play(1);
    // Nothing is tapped after "Final": as completion is available, the next vase has to begin by
    // itself.
    Await("SculptingRawSelection");
    EXPECT_FALSE(result) << "the tournament must not end after a vase";
    ASSERT_EQ(tournament->vases.size(), 1u);
    EXPECT_FALSE(tournament->vases[0].FinalRenderedResult.empty());
    EXPECT_EQ(tournament->LoadState().vase, nullptr) << "the next vase has not been begun";
    EXPECT_EQ(minigame->Result().ResultType, TypeOfMinigameResult::Completed)
        << "after one vase, leaving counts as completed";

    // Before the next vase, the host of a tournament shows the finished one.
    const FinalRenderedResult& made = tournament->vases[0].FinalRenderedResult[0].at(0);
    const auto &vase = made.Subject->Image, &shadow = made.Shadow->Image;
    LikesTournamentMainScreen& screen = Screen();
    const auto part = [&](const char* name) -> Engine::SceneObject& { return *screen.Object().FindDescendant(name); };
    // The flag that is set picks what the screen shows. The first hides the choices between two
    // vases, and the second brings them back at the end of this test.
    screen.UpdatePhases(true, false, false, false);
    EXPECT_FALSE(minigame->Panel().Group(1).Object().IsLive()) << "between two vases, no choices are shown";
    screen.UpdateVaseImages(vase, {620, 900}, shadow, {620, 300}, {0, -420}, 1);
    screen.UpdatePrizeCount(3);
    Play(0.5);
    TakePicture("between");
    int opened = 0;
    const auto connection = screen.GalleryPressed.Subscribe([&opened] { ++opened; });
    // "lost" stands for an entry without pictures, for which the gallery must not make an item.
    const auto picturesOf = [&](const std::string& id) {
        return id == "lost" ? std::pair<LikesTournamentMainScreen::Picture, LikesTournamentMainScreen::Picture>()
                            : std::pair(vase, shadow);
    };
    screen.UpdateGallery({"first", "lost", "second", "third", "fourth"}, picturesOf);
    // The second call has to replace the items and not add to them. Of its four ids, "lost" is
    // left out, which makes 3. Hidden items are counted too, so leftovers would show.
    screen.UpdateGallery({"lost", "second", "third", "fourth"}, picturesOf);
    EXPECT_EQ(screen.Object().GetAllBelow<LikesTournamentMainScreenGalleryItem>(Engine::Inactive::Too).size(), 3u);
    Click(*part("Gallery").Get<Engine::Button>());
    Play(0.5);
    TakePicture("gallery");
    EXPECT_EQ(opened, 1);
    EXPECT_FALSE(part("Vase").IsActive());
    // Closes the gallery that the click opened, so the vase has to be visible again.
    screen.GalleryAction();
    EXPECT_TRUE(part("Vase").IsActive());
    screen.UpdatePhases(false, false, true, false);
    Play(0.2);
    TakePicture("voting");
    screen.UpdatePhases(false, true, false, false);
    EXPECT_TRUE(minigame->Panel().Group(1).Object().IsLive());
}

} // namespace
