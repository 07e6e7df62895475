/*
 * Plays the sculpting minigame in a rendered scene, from choosing and breaking the stone to
 * polishing, painting, decorating and the final step, and checks its parts on their own as well.
 * The on-screen tests change loaded assets first, then enter the minigame, act on it through
 * simulated mouse and panel input while frames pass, and compare the state of the controller or
 * the final result. The plain tests drive the rotor and the stone data directly, without a scene.
 * Order matters throughout: settings are changed before the step that reads them, and the waits
 * between actions leave room for animations to finish or catch them halfway.
 */
#include "engine/content/JsonFields.h"
#include "engine/drawing/MeshBuilder.h"
#include "engine/files/Files.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Clip.h"
#include "minigames/sculpting/CustomRotor.h"
#include "minigames/sculpting/MinigameController.h"
#include "minigames/sculpting/StoneConfigPreparer.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/sound/SoundManager.h"
#include "tests/minigames/CraftOnScreen.h"

#include <algorithm>

namespace QuonMinigames::DigIt {

namespace {

// Adds the moves that belong to sculpting to the common fixture. Points are given in world units
// on the plane z = 0 and converted with the current camera, so a helper aims correctly even after
// the camera has moved, but a point computed earlier may be outdated.
struct SculptingOnScreen : CraftOnScreen {
    // Looks the controller up anew on every call and dereferences it at once, so a minigame must
    // have been entered before.
    MinigameController& Controller() const { return *minigame->Object().Get<MinigameController>(); }
    /// Lets the player choose the stone of the cat before it is broken, instead of afterwards.
    void OfferStonesFirst() {
        // Must run before the minigame is entered, because it changes the loaded environment that
        // the minigame then uses. Clearing the painting materials removes the later painting step,
        // so the material is chosen once, at the start.
        const auto cat = app.content.Load<MinigameEnvironment>("minigames/sculpting/Cat");
        cat->isMaterialChooseGameplayStateSkippable = false;
        cat->paintingMaterials.clear();
    }
    Base::Vector2 PointAt(float beside, float height) const {
        return Controller().camera->WorldToScreen({beside, height, 0}).XY();
    }
    bool IsSeen(const char* hint) const {
        // Hints fade, so one counts as seen from the moment its opacity passes one half, not from
        // the moment it exists.
        return minigame->Panel().Object().FindDescendant(hint)->Get<Engine::CanvasGroup>()->Alpha() > 0.5f;
    }
    void Tap(Base::Vector2 point) {
        app.input.MoveMouse(point);
        app.input.PressMouse();
        // The finger stays down for 0.05 and in one place, which makes this a blow and not a drag.
        // The pause after the release lets the game handle it before the next input.
        Play(0.05);
        app.input.ReleaseMouse();
        Play(0.1);
    }
    /// Breaks the stone by taps, the upper half first, while the table turns.
    void BreakStone() {
        const StoneController& stone = *Controller().stone;
        // A negative stage index means that the stone is gone. The limit of 120 taps keeps a stone
        // that doesn't break from hanging the test; the wait for the next step that follows in the
        // callers then has to notice it.
        for (int taps = 0; taps < 120 && stone.CurrentSculptingStageIndex() >= 0; ++taps) {
            // The first stage is the upper half, where blows on the lower one have no effect.
            // Heights run from 0.95 to 1.6 in the first stage and from 0.15 to 0.8 afterwards, in
            // five steps.
            const float low = stone.CurrentSculptingStageIndex() == 0 ? 0.95f : 0.15f;
            // The sine spreads the taps sideways between -0.45 and 0.45 without repeating soon.
            // Together with the turning table, this reaches pieces on the whole surface.
            Tap(PointAt(0.45f * std::sin(float(taps) * 2.1f), low + 0.65f * float(taps % 5) / 4));
            if (taps % 8 == 3) TakePicture("blow");
        }
    }
    /// Polishes both sides of the figure. `beside` is 1 if its upper part isn't in the middle.
    void PolishFigure(float beside = 0) {
        const MainSculptureObject& sculpture = *Controller().sculpture;
        for (int side = 0; side < 2; ++side) {
            // Gives the table time to turn the next side to the camera before the first stroke.
            Play(1.2);
            TakePicture("rough");
            // Ends as soon as the stage index moves on, so a finished side gets no further
            // strokes. If 80 strokes aren't enough, the loop gives up.
            for (int strokes = 0; strokes < 80 && sculpture.CurrentPolishingStageIndex() == side; ++strokes) {
                // Thirteen rows from 0.1 up to 1.54, then again from the bottom.
                const float y = 0.1f + 0.12f * float(strokes % 13);
                // A stroke polishes only if it starts on the figure. Above 0.8, the start
                // therefore moves to where the upper part is: with `beside` = 1, to -0.3 on the
                // first side and to 0.3 on the second, as the figure is then seen from behind.
                // From there the stroke sweeps right and then left, slightly higher.
                Drag({PointAt(y > 0.8f ? -0.3f * float(1 - 2 * side) * beside : 0, y), PointAt(0.4f, y),
                      PointAt(-0.4f, y + 0.06f)},
                     0.4);
            }
            TakePicture("polished");
        }
    }
};

} // namespace

TEST_F(SculptingOnScreen, CatIsCarvedFromAStone) {
    OpenWindow();
    Enter("Sculpting", "Cat");
    bool isPrepared = false;
    // Entering has already loaded the content, so this asks for it a second time: the callback has
    // to be called then, too.
    Controller().StartRoutine(Controller().PrepareContent([&] { isPrepared = true; }));
    Play(0.2);
    EXPECT_TRUE(isPrepared);
    TakePicture("stone");
    BreakStone();
    TakePicture("free");
    Await("Polishing");
    PolishFigure();
    Await("Painting");
    Play(0.5);
    Choose(1);
    Play(1.5);
    TakePicture("onyx");
    Apply();
    Await("DecorChoosing");
    Play(1.5);
    TakePicture("bow");
    Choose(1);
    Play(1);
    TakePicture("crown");
    Choose(2);
    Play(1);
    TakePicture("wreath");
    Apply();
    Await("Finalization");
    Play(1);
    TakePicture("final");
    Play(3);
    ASSERT_TRUE(result);
    EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Completed);
    // The data holds the indices of the last choices as text: material 1, and decoration 2, which
    // replaced decoration 1.
    EXPECT_EQ(result->GetData(), R"({"material":"1","decor":"2"})");
    const auto& subject = result->FinalRenderedResult.at(0).at(0).Subject;
    // Pictures are written only when a folder for them is set, so a normal run leaves no files.
    if (!PictureFolder().empty()) Engine::Files::Write(PictureFolder() + "/90-cat.png", ToPng(*subject->Image));
}

TEST(CustomRotor, FollowsTheFingerAndKeepsTurning) {
    CustomRotor rotor({});
    rotor.SetEnterRotation(Base::Quaternion::Euler({0, 90, 0}));
    const auto angle = [&] { return rotor.CurrentRotation().ToEuler().y; };
    // The second argument tells whether the finger is on the sculpture. Here it is beside it, so
    // the rotor may follow.
    rotor.OnTouchDown(0.5f, false);
    rotor.OnMousePositionUpdate(0.46f);
    EXPECT_NEAR(angle(), 90, 0.001f) << "the movement is too small for a drag";
    // Now the finger is 0.2 away from where it went down, which is a drag. The speed limit still
    // allows just 0.05 degrees in this update of 0.1.
    rotor.OnMousePositionUpdate(0.3f);
    rotor.UpdateSelf(0.1f);
    EXPECT_NEAR(angle(), 90.05f, 0.001f)
        << "a held table has to follow the finger, but not faster than its highest speed";
    rotor.OnTouchUp();
    rotor.UpdateSelf(0.25f);
    EXPECT_NEAR(angle(), 90.05f + 0.175f, 0.001f) << "the table has to speed up slowly after the release";
    // The same time step as before turns the table by 0.3 instead of 0.175, which shows that it is
    // still speeding up.
    rotor.UpdateSelf(0.25f);
    EXPECT_NEAR(angle(), 90.05f + 0.175f + 0.3f, 0.001f);
    rotor.OnTouchDown(0.5f, true);
    rotor.OnMousePositionUpdate(0.9f);
    // With the turning by itself switched off as well, nothing may move the table: the angle stays
    // at 90.05 + 0.175 + 0.3 = 90.525.
    rotor.TurnDefaultRotation(false);
    rotor.UpdateSelf(1);
    EXPECT_NEAR(angle(), 90.525f, 0.001f) << "a finger on the sculpture must not turn it";
}

TEST(StoneConfig, UnsupportedPartsFallOff) {
    // A pillar, and a stone around it.
    std::vector<Base::Vector3> pillar;
    for (float y = 0; y <= 1; y += 0.05f) pillar.emplace_back(0, y, 0);
    StoneConfig stone(pillar, {.pieceCount = 60, .margin = 0.5f}, {0.5f, 0});
    ASSERT_EQ(stone.Pieces().size(), 60u);
    EXPECT_GT(stone.CountOfGroup(0), 10);
    // The two groups have to cover the whole stone, without a piece that belongs to neither.
    EXPECT_EQ(stone.CountOfGroup(0) + stone.CountOfGroup(1), 60);
    EXPECT_TRUE(stone.GetNotConnectedPiecesIndices().empty());
    for (std::size_t i = 0; i < stone.Pieces().size(); ++i)
        for (const auto& face : stone.Pieces()[i].faces) {
            // Outside marks a face without a neighbour and is no index, so it must be skipped
            // before the lookup below.
            if (face.neighbour == StoneConfigPiece::Outside) continue;
            const auto& back = stone.Pieces()[std::size_t(face.neighbour)].faces;
            EXPECT_TRUE(std::ranges::count(back, static_cast<int>(i), &StoneConfigPiece::Face::neighbour))
                << "neighbours have to know each other";
        }

    const Engine::Ray ray{{0, 0.5f, -3}, Base::Vector3::Forward};
    const auto before = stone.Hit(ray);
    ASSERT_TRUE(before);
    // The pillar stands at z = 0 and the ray comes from z = -3, so the hit has to lie on the stone
    // well in front of the pillar.
    EXPECT_LT(before->z, -0.2f);
    // Without what touches the pillar, nothing holds the rest.
    int remaining = 0;
    // Removing a piece must not shift the others: the loop goes on with the same indices, and the
    // count of the pieces left would be wrong otherwise.
    for (std::size_t i = 0; i < stone.Pieces().size(); ++i)
        if (stone.Pieces()[i].touchesSculpture)
            stone.RemoveStoneConfigPiece(static_cast<int>(i));
        else
            ++remaining;
    EXPECT_EQ(stone.GetNotConnectedPiecesIndices().size(), std::size_t(remaining));
    for (const int loose : stone.GetNotConnectedPiecesIndices()) stone.RemoveStoneConfigPiece(loose);
    EXPECT_FALSE(stone.Hit(ray));
    EXPECT_EQ(stone.RemainingOfGroup(0), 0);
}

TEST(StoneConfig, RejectsTooSmallMargins) {
    StoneShape shape;
    const float usual = shape.margin;
    EXPECT_FALSE(Engine::FromJsonText(R"({"margin": -9})", shape)) << "with this margin there would be no stone";
    // A rejected value must leave the field as it was, not half applied.
    EXPECT_EQ(shape.margin, usual);
}

TEST_F(SculptingOnScreen, AppearanceOfStonesIsConfigurable) {
    const auto config = app.content.Load<DigIt::MinigameConfig>("minigames/Sculpting");
    // A clip without tracks moves nothing, so just its length of 1.5 has an influence on the
    // timing below.
    const auto clip = std::make_shared<Engine::Clip>();
    clip->length = 1.5f;
    config->changeOutAnimationClip = config->changeInAnimationClip = clip;
    OfferStonesFirst();
    Enter("Sculpting", "Cat");
    Choose(1);
    Play(0.3);
    // The stone is exchanged after a third of the clip, at 0.5. After 0.3 the old material still
    // counts, after 0.6 the new one.
    EXPECT_EQ(Controller().Choices.Material, 0);
    Play(0.3); // a third of its way out
    EXPECT_EQ(Controller().Choices.Material, 1);
    Apply();
    Play(1);
    EXPECT_EQ(State(), "MaterialChoosing") << "the step can't end while the stone is appearing";
    Await("Sculpting");
}

TEST_F(SculptingOnScreen, LeavingWhileAStoneAppearsMakesNoSound) {
    Modules::General::ServiceRoot services;
    // Declared before the host that gets a pointer to it, so that it is destroyed after the host.
    Modules::Sound::SoundManager sounds{app.content.Load<Modules::Sound::AudioSourceWrapper>("SoundSource").get(), 24,
                                        true};
    OfferStonesFirst();
    QuonEnvironment hostWithSounds({.SoundManager = &sounds});
    // Does by hand what Enter does in the other tests, because the host needs a sound manager.
    // Both callbacks have to fill the members of the fixture, since Choose and the checks below
    // work with them.
    hostWithSounds.EnterMinigame({.minigameId = "Sculpting",
                                  .environmentId = "Cat",
                                  .onLoaded = [this](Minigame* loaded) { minigame = loaded; },
                                  .onClosed = [this](MinigameResult made) { result = std::move(made); }});
    while (!minigame) Frame();
    Play(0.5);
    Choose(1);
    Play(0.4);
    // Closes in the middle of the exchange of stones, when its sounds could still be running or
    // about to start.
    minigame->Close();
    Play(3); // the scene stays for a while
    ASSERT_TRUE(result);
    EXPECT_EQ(sounds.ActiveCount(), 0);
}

TEST_F(SculptingOnScreen, StoneReachesItsPlaceWithAnyClip) {
    const auto config = app.content.Load<DigIt::MinigameConfig>("minigames/Sculpting");
    const auto clip = std::make_shared<Engine::Clip>();
    clip->length = 0.9f;
    OfferStonesFirst();
    Enter("Sculpting", "Cat");
    const Engine::SceneObject& stone = *Controller().gameplayObject;
    // Read before the first exchange, while the stone rests at its place.
    const float place = stone.LocalPosition().y;
    config->changeInAnimationClip = clip;
    // The clip has no tracks yet and so can't bring the scale back to 1 itself. The controller has
    // to make sure that the stone ends at its full size.
    Choose(1);
    Play(2);
    EXPECT_NEAR(stone.LocalScale().x, 1, 0.01f) << "the clip for appearing must not change how it disappears";
    // Now the same clip moves the stone down by 5 within 0.9 and becomes the one for disappearing.
    // If its last value were kept, the new stone would stay 5 too low.
    clip->tracks.push_back(
        {.field = "position.y", .curve = Base::Curve::Linear({0, place}, {0.9f, place - 5}), .steps = {}});
    std::swap(config->changeInAnimationClip, config->changeOutAnimationClip);
    Choose(0);
    Play(2);
    EXPECT_NEAR(stone.LocalScale().x, 1, 0.01f);
    EXPECT_NEAR(stone.LocalPosition().y, place, 0.01f) << "the clip for disappearing must not change how it appears";
}

TEST_F(SculptingOnScreen, StoneCanBeMadeFromAModel) {
    auto& model = app.scenes.Add("model");
    // Adds a box with edges of length 1 that stands on the ground, so neighbours at a distance of
    // 1 share a whole side.
    const auto add = [&](const char* name, float place, Base::Color color) {
        auto& body = model.AddChild(name).Add<Engine::MeshRenderer>();
        body.mesh = std::make_shared<Engine::Mesh>();
        Engine::MeshBuilder(*body.mesh).AddBox(Base::Vector3::One, 0, color);
        body.Object().SetLocalPosition({place, 0.5f, 0});
    };
    // In a row, each beside the next.
    add("_Figure", 0, {0.2f, 0, 1, 1});
    add("A", 1, {0, 0, 0, 1});
    add("B", 2, {0.2f, 0, 0, 1});
    add("C", 3, {0.2f, 0, 0.5f, 1});
    StoneConfig stone;
    // Goes through JSON on purpose: the checks that follow then also prove that a prepared stone
    // survives being saved and loaded.
    ASSERT_TRUE(Engine::FromJson(Engine::ToJson(StoneConfigPreparer().PrepareMeshFilters(model)), stone));
    EXPECT_EQ(stone.Height(), 1);
    // A is black and lands in the first group. B and C have a red of 0.2, which means the second
    // group, but C is also blue and isn't counted. It remains a piece with index 2, however.
    EXPECT_EQ(stone.CountOfGroup(0), 1);
    EXPECT_EQ(stone.CountOfGroup(1), 1) << "blue pieces must not count";
    const auto visibleFaces = [&stone](std::size_t index) {
        const StoneConfigPiece& piece = stone.Pieces()[index];
        return std::ranges::count_if(piece.faces, [&](const auto& face) { return stone.IsVisible(piece, face); });
    };
    EXPECT_EQ(stone.Pieces()[0].faces.size(), 6u) << "a box has to have 6 faces";
    // A lies between the figure and B, which hide one face each: 6 - 2 = 4. C touches only B: 6 -
    // 1 = 5.
    EXPECT_EQ(visibleFaces(0), 4);
    EXPECT_EQ(visibleFaces(2), 5);

    const auto& figure = stone.abstractSculpture;
    ASSERT_FALSE(figure.corners.empty());
    EXPECT_EQ(figure.corners[0].group, 1);
    EXPECT_NEAR((figure.corners[0].rough - figure.corners[0].deep).Length(), 0.05f, 0.001f);
    const auto hit = figure.Hit({{0, 0.5f, -3}, Base::Vector3::Forward});
    ASSERT_TRUE(hit);
    // The rough surface of the box is at z = -0.5, and the polished one lies 0.05 deeper.
    EXPECT_NEAR(hit->point.z, -0.45f, 0.001f) << "the figure has to end at its polished surface";
    EXPECT_NEAR(hit->normal.z, -1, 0.001f);
    EXPECT_FALSE(figure.Hit({{0, 3, -3}, Base::Vector3::Forward}));

    // A StoneModel on the root replaces the usual depth of 0.05.
    model.Add<StoneModel>().abstractMeshMaxDeepValue = 0.1f;
    const StoneConfig deeper = StoneConfigPreparer().PrepareMeshFilters(model);
    const auto& corner = deeper.abstractSculpture.corners[0];
    EXPECT_NEAR((corner.rough - corner.deep).Length(), 0.1f, 0.001f);

    add("Unpainted", 4, Base::Color::White);
    auto& small = model.AddChild("Small").Add<Engine::MeshRenderer>();
    small.mesh = std::make_shared<Engine::Mesh>();
    Engine::MeshBuilder(*small.mesh).AddBox(Base::Vector3::One * 0.3f, 0.01f, Base::Color::Black);
    // The small box is 0.3 wide, so it reaches from 4.5 to 4.8 and touches the side of the
    // unpainted one at 4.5, though its faces are much smaller.
    small.Object().SetLocalPosition({4.65f, 0.5f, 0});
    const StoneConfig longer = StoneConfigPreparer().PrepareMeshFilters(model);
    EXPECT_EQ(longer.CountOfGroup(0), 3) << "pieces without a colour belong to the first stage, like black ones";
    for (const char* name : {"Unpainted", "Small"}) model.FindChild(name)->DestroyNow();

    // Starts with a new controller on each call, so the cuts don't add up: the second result
    // contains pieces that the first cut had already removed.
    const auto cut = [&](int piece) {
        auto& object = app.scenes.Add("stone").Add<StoneController>();
        object.Init(stone, MinigameGameplaySettings(), 2);
        return object.CutPiece(piece);
    };
    // Only A touches the figure. Without it, B loses its hold, and C with it. Cutting B takes C
    // along but leaves A.
    EXPECT_EQ(cut(0), (std::vector{0, 1, 2})) << "pieces that nothing holds have to go, too";
    EXPECT_EQ(cut(1), (std::vector{1, 2}));
    stone.RemoveStoneConfigPiece(1);
    // With B gone, nothing covers C any more. Its index is still 2, as removed pieces keep their
    // entry.
    EXPECT_EQ(visibleFaces(2), 6);
    // A has no children, so there is neither a figure nor a piece to make a stone from.
    EXPECT_THROW(StoneConfigPreparer().PrepareMeshFilters(*model.FindChild("A")), std::invalid_argument);

    const auto environment = app.content.Load<MinigameEnvironment>("minigames/sculpting/Cat");
    const std::size_t usualCornerCount =
        environment->Stone().abstractSculpture.corners.size(); // made on another thread
    environment->ReleasePrepared();
    EXPECT_EQ(environment->Stone().abstractSculpture.corners.size(), usualCornerCount)
        << "after ReleasePrepared(), the stone has to be made again";
    environment->stoneConfig = std::make_shared<StoneConfig>(stone);
    environment->stoneConfig->abstractSculpture = {};
    // The environment works with prepared data, so a change to its stone or figure has an effect
    // only after it is prepared again.
    environment->Loaded();
    EXPECT_EQ(environment->Stone().abstractSculpture.corners.size(), usualCornerCount)
        << "without a modelled figure, the usual one counts";
    environment->stoneConfig->abstractSculpture = stone.abstractSculpture;
    environment->Loaded();
    const auto& combined = environment->Stone().abstractSculpture;
    EXPECT_EQ(combined.corners.size(), usualCornerCount);
    // The modelled figure alone is just 0.05 deep. A corner with more than 0.1 between its rough
    // and its deep point proves that the deep one comes from the finished figure.
    EXPECT_TRUE(std::ranges::any_of(combined.corners, [](const SculptureConfigPiece::Corner& corner) {
        return corner.group == 1 && (corner.rough - corner.deep).Length() > 0.1f;
    })) << "the finished figure lies below the modelled one";
    environment->figure = nullptr;
    environment->stoneConfig->abstractSculpture = {};
    // With neither a finished nor a modelled figure, there is nothing to carve, and the
    // environment has to be refused.
    EXPECT_FALSE(environment->Check());
    *environment->stoneConfig = stone;
    for (auto& corner : environment->stoneConfig->abstractSculpture.corners) corner.group = 5;
    environment->Loaded();
    EXPECT_EQ(environment->Stone().abstractSculpture.corners[0].group, 1)
        << "groups beyond the last stage belong to the last one";
    Enter("Sculpting", "Cat");
    // The piece removed from `stone` before it was copied still counts here, because removal keeps
    // the entry.
    EXPECT_EQ(Controller().stone->Stone().Pieces().size(), 3u);
    EXPECT_EQ(Controller().sculpture->Object().Get<Engine::MeshRenderer>()->mesh->Vertices().size(),
              figure.corners.size());
}

TEST_F(SculptingOnScreen, DepthOfTheBrushIsConfigurable) {
    // Measures what a single touch at the origin does to a surface with one corner at the given
    // depth. The sculpture is new for each call, so earlier touches can't add to the result.
    const auto progress = [this](float depth, const MinigameGameplaySettings& settings) {
        SculptureConfigPiece surface;
        surface.corners = {
            {.rough = {0, 0, depth}, .deep = {0, 0.01f, depth}, .deepNormal = Base::Vector3::Forward, .group = 0}};
        auto& sculpture = app.scenes.Add("place").AddChild("sculpture").Add<MainSculptureObject>();
        sculpture.Init(surface, MainSculptureObject::CornersOf(surface, 1), 1);
        sculpture.Draw({{}, Base::Vector3::Forward}, settings, 1);
        const float fraction = sculpture.GetCurrentPolishingStageProgress();
        sculpture.Object().DestroyNow();
        return fraction;
    };
    const MinigameGameplaySettings shallow{.polishingBrushDeepOut = 0.04f, .polishingBrushDeepIn = 0.06f};
    // The brush reaches 0.04 outwards and 0.06 inwards from the touched point. A corner 0.05
    // outside is too far, one 0.05 inside is reached, and one 0.07 inside is too deep.
    EXPECT_EQ(progress(0.05f, shallow), 0);
    EXPECT_GT(progress(-0.05f, shallow), 0);
    EXPECT_EQ(progress(-0.07f, shallow), 0);
}

TEST_F(SculptingOnScreen, PolishedPartsShineAndBecomeSmooth) {
    SculptureConfigPiece surface;
    surface.corners = {{.rough = {0, 0, 1}, .group = 0}};
    auto& sculpture = app.scenes.Add("place").AddChild("sculpture").Add<MainSculptureObject>();
    sculpture.Init(surface, MainSculptureObject::CornersOf(surface, 1), 2);
    sculpture.CompleteCurrentPolishingStage(1);
    EXPECT_EQ(sculpture.CurrentPolishingStageIndex(), 1);
    Frame();
    // Reads the vertex from the mesh again each time, since polishing changes it over several
    // frames.
    const auto corner = [&] { return sculpture.Object().Get<Engine::MeshRenderer>()->mesh->Vertices()[0]; };
    // The shine is there after one frame, while the position is still the rough one. The corner
    // then sinks to its deep point, here z = 0, within the next second.
    EXPECT_EQ(corner().color.r, 1);
    EXPECT_EQ(corner().position.z, 1);
    Play(1.1);
    EXPECT_EQ(corner().position.z, 0);
}

TEST_F(SculptingOnScreen, ReturningToAStepResetsItsPaint) {
    const auto environment = app.content.Load<MinigameEnvironment>("minigames/sculpting/Swan");
    environment->isSculptingGameplayStateSkippable = environment->isPolishingGameplayStateSkippable = true;
    Enter("Sculpting", "Swan", {.DisableTapToContinue = false});
    for (int visit = 0; visit < 2; ++visit) {
        Await("Painting");
        EXPECT_FALSE(minigame->Panel().buttonApply->IsShown()) << visit;
        // No paint is chosen on arrival, and none may be left over from the first visit. Until the
        // player chooses, there is nothing to apply.
        EXPECT_EQ(Controller().Choices.Paint, -1);
        Choose(1);
        Play(1.2);
        Apply();
        Await("Finalization");
        Play(1);
        if (visit == 0) GoBack();
    }
    // Raised at the panel directly, so the test doesn't depend on whether the button can be
    // clicked at this moment.
    minigame->Panel().OnEvent.Raise({.EventType = MainPanelEvent::TypeOfEvent::ButtonApply_Click});
    Play(0.5);
    EXPECT_TRUE(result) << "the player must be able to end the craft early";
}

TEST_F(SculptingOnScreen, GameCanEndWhileTheStoneIsTouched) {
    Enter("Sculpting", "Cat");
    app.input.MoveMouse(PointAt(0, 0.9f));
    app.input.PressMouse();
    // There is nothing to expect: the test is about tearing down the scene during a touch.
    Play(0.2); // the test ends with the finger down
}

TEST_F(SculptingOnScreen, DistinguishesHitsFromDragsAndCanBeSkipped) {
    Enter("Sculpting", "Cat");
    Play(1.2);
    const StoneController& stone = *Controller().stone;
    const float angle = Controller().Table.Angle();
    Drag({PointAt(0, 1.2f), PointAt(0.4f, 1.2f)}, 0.4);
    EXPECT_EQ(stone.GetCurrentSculptingStageProgress(), 0);
    EXPECT_GT(std::abs(Controller().Table.Angle() - angle), 10);
    const Base::Vector2 middle = PointAt(0, 1.2f);
    // This and the next drags separate a blow from a turn. Moving by 5% of the width is a drag,
    // however short it lasts; 2% in 0.7 is still a tap. The progress has to be 0 until the last of
    // them, so that it alone can explain the change.
    Drag({middle, middle + Base::Vector2(0.05f * app.screen.Size().x, 0)}, 0.05);
    EXPECT_EQ(stone.GetCurrentSculptingStageProgress(), 0) << "a short drag must not count as a blow";
    Tap(PointAt(0, 0.2f));
    EXPECT_EQ(stone.GetCurrentSculptingStageProgress(), 0) << "in the first stage, the lower half can't be broken";
    Drag({middle, middle + Base::Vector2(0.02f, 0.02f) * app.screen.Size()}, 0.7);
    EXPECT_GT(stone.GetCurrentSculptingStageProgress(), 0) << "a slow tap has to count as a blow, even if it slips";
    Click(*minigame->Panel().buttonSkip);
    while (State() == "Sculpting") Frame();
    EXPECT_FALSE(minigame->Panel().buttonSkip->IsOnScreen()) << "the skip button must not return for a moment";
    Await("Painting");
    // Skipping must leave the figure fully polished, as if the player had done it.
    EXPECT_EQ(Controller().sculpture->CurrentPolishingStageIndex(), -1);
    Click(*minigame->Panel().buttonClose);
    Play(0.2);
    ASSERT_TRUE(result);
    EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Aborted);
}

TEST_F(SculptingOnScreen, OnlyDragsThatStartOnTheFigurePolishIt) {
    const auto environment = app.content.Load<MinigameEnvironment>("minigames/sculpting/Cat");
    environment->isSculptingGameplayStateSkippable = true;
    environment->machine.effects = {"minigames/PolishingDust"};
    auto plan = std::make_shared<Engine::AnimatorPlan>();
    // The effect gets a parameter with the key of the machine, so that the test can see through
    // the animator when the machine is working. It has to be set up before the minigame makes its
    // own copy of the effect.
    plan->parameters = {{.name = environment->machine.isWorkingKey}};
    plan->layers.emplace_back();
    app.content.Load<Engine::SceneObject>("minigames/PolishingDust")->Add<Engine::Animator>().SetPlan(plan);
    Enter("Sculpting", "Cat");
    Await("Polishing");
    Play(1);
    const MainSculptureObject& sculpture = *Controller().sculpture;
    const float angle = Controller().Table.Angle();
    Drag({PointAt(-0.7f, 0.5f), PointAt(-0.5f, 0.5f)}, 0.5);
    EXPECT_EQ(sculpture.GetCurrentPolishingStageProgress(), 0);
    EXPECT_GT(std::abs(Controller().Table.Angle() - angle), 1) << "a drag beside the figure has to turn the table";
    // These strokes cross the whole figure, but start at -0.7, beside it. What counts is where the
    // finger went down.
    for (int stroke = 0; stroke < 2; ++stroke) Drag({PointAt(-0.7f, 0.8f), PointAt(0.7f, 0.8f)}, 0.4);
    EXPECT_EQ(sculpture.GetCurrentPolishingStageProgress(), 0)
        << "a drag that began beside the figure must not polish it";
    Play(1);
    // Takes the last animator below the machine as that of the effect added above.
    const auto* animator = Controller().machine->Object().GetAllBelow<Engine::Animator>().back();
    const auto isWorking = [&] { return animator->Parameter(environment->machine.isWorkingKey) > 0; };
    EXPECT_FALSE(isWorking());
    app.input.MoveMouse(PointAt(0, 0.5f));
    app.input.PressMouse();
    // Holding the finger still on the figure is enough to polish; it needn't move.
    Play(0.5);
    EXPECT_TRUE(isWorking());
    EXPECT_GT(sculpture.GetCurrentPolishingStageProgress(), 0);
    app.input.ReleaseMouse();
    Play(0.1);
    EXPECT_FALSE(isWorking());
}

TEST_F(SculptingOnScreen, PiecesHaveTheSizeOfTheStone) {
    const auto environment = app.content.Load<MinigameEnvironment>("minigames/sculpting/Cat");
    environment->scaleGameplayObjectOnScene = Base::Vector3::One * 0.6f;
    Enter("Sculpting", "Cat");
    Play(1.2);
    // The point is given in the space of the stone, so it still hits at a scale of 0.6.
    ASSERT_TRUE(Controller().stone->KickTheStone(Controller().stone->Object().LocalToWorld({0, 1.2f, 0}), 0.5f));
    Play(0.3);
    int flying = 0;
    for (const auto* body : app.scenes.FindAll<Engine::MeshRenderer>()) {
        if (body->Object().Name() != "Piece") continue;
        EXPECT_LT(body->Object().Scale().x, 0.61f);
        ++flying;
    }
    // Without a flying piece, the loop above would have checked nothing.
    EXPECT_GT(flying, 0);
}

TEST_F(SculptingOnScreen, BeginnersSeeHintsUntilTheySkipThem) {
    app.content.Load<MinigameConfig>("minigames/Sculpting")->additionalFinishDelayTime = 4;
    Enter("Sculpting", "Swan", {.TutorialEnabled = true});
    Play(2);
    EXPECT_TRUE(IsSeen("Knock"));
    Tap(PointAt(0, 1.2f));
    Play(3);
    EXPECT_FALSE(IsSeen("Knock"));
    // The lower half can't be broken yet, so this tap has no effect on the stone.
    Tap(PointAt(0, 0.2f));
    Play(3);
    // By now, more than 6 have passed since the first tap but only about 3 since the second. The
    // hint returns after some 4 of idleness, so it would be visible if the second tap hadn't
    // counted.
    EXPECT_FALSE(IsSeen("Knock")) << "a tap without effect has to hold the hint back, too";
    Play(1.5);
    EXPECT_TRUE(IsSeen("Knock")) << "the hint has to return when the player does nothing";
    Click(*minigame->Panel().buttonSkip);
    Play(1);
    // Checks single frames, because a hint that flashes up during the change of steps would be
    // missed between longer waits.
    for (int i = 0; i < 600; ++i, Frame()) ASSERT_FALSE(IsSeen("Knock") || IsSeen("Paint")) << "in " << State();
    EXPECT_EQ(State(), "Painting");
    Choose(1);
    Apply();
    Await("Finalization");
    Play(4);
    // With the usual settings, the result is there after 4. The additional delay has to push it
    // beyond that.
    EXPECT_FALSE(result) << "the final step has to last as long as its settings say";
    Play(3);
    EXPECT_TRUE(result);
}

TEST_F(SculptingOnScreen, NewHintDisappearsWithItsStep) {
    Enter("Sculpting", "Swan", {.TutorialEnabled = true});
    EXPECT_TRUE(IsSeen("Knock"));
    // Goes on right after the hint has appeared, so that its step ends while it is still new. The
    // hint called Paint also serves polishing.
    Controller().NextState();
    Play(1);
    EXPECT_FALSE(IsSeen("Knock"));
    EXPECT_TRUE(IsSeen("Paint"));
}

TEST_F(SculptingOnScreen, FollowingTheHandPolishesTheFaceFirst) {
    OpenWindow();
    Enter("Sculpting", "Cat", {.TutorialEnabled = true});
    Controller().NextState();
    Await("Polishing");
    for (int strokes = 0; strokes < 3; ++strokes) {
        // The hand returns only after some idle time, so each stroke waits for it, at most 400
        // frames.
        for (int i = 0; i < 400 && !IsSeen("Paint"); ++i) Frame();
        const Base::Vector2 hand = minigame->Panel().Object().FindDescendant("Paint")->Position().XY();
        EXPECT_GT(hand.y, PointAt(0, 0.3f).y) << "the hand must not point at the plinth yet";
        // The distance on the screen for 0.15 in the world. The stroke begins at the hand itself,
        // so it starts on the figure.
        const Base::Vector2 side = PointAt(0.15f, 0) - PointAt(0, 0);
        Drag({hand, hand - side, hand + side});
    }
}

TEST_F(SculptingOnScreen, FigureTurnsBackBehindTheCoverAndIsShownUntilTheEnd) {
    const auto cat = app.content.Load<MinigameEnvironment>("minigames/sculpting/Cat");
    cat->wowEffectObjectRoot = "minigames/Rays";
    cat->occlusionShadowTemplate = "minigames/painting/BucketShadow";
    cat->paintingMaterials.clear();
    OpenWindow();
    Enter("Sculpting", "Cat", {.DisableTapToContinue = false});
    MainPanel& panel = minigame->Panel();
    Click(*panel.buttonSkip);
    Await("DecorChoosing");
    Play(1.5);
    Click(*panel.buttonApply);
    Await("Finalization");
    Play(4);
    const float angle = Controller().Table.Angle();
    EXPECT_FALSE(Controller().shadow->IsActive()) << "the decoration has its own shadow";
    // The effect is expected to be the last child of the gameplay object.
    const Engine::SceneObject& rays = *Controller().gameplayObject->Children().back();
    EXPECT_TRUE(rays.IsActive());
    EXPECT_FALSE(panel.buttonBack->IsShown());
    GoBack();
    Play(0.1);
    EXPECT_EQ(State(), "Finalization");
    // Going back isn't immediate: the step changes only once the cover hides the scene, so the
    // figure isn't seen jumping back.
    EXPECT_TRUE(panel.IsCovered());
    TakePicture("dark");
    Await("DecorChoosing");
    const Base::Vector3 place = Controller().camera->Object().LocalPosition();
    Play(1.5);
    TakePicture("again");
    EXPECT_EQ(Controller().camera->Object().LocalPosition(), place)
        << "the camera has to be in place before the cover is gone";
    // The remainder brings the difference into -180 to 180, so full turns in between don't matter.
    EXPECT_NEAR(std::remainder(Controller().Table.Angle() - angle, 360.0f), 0, 0.1f);
    EXPECT_FALSE(rays.IsActive());
    Click(*panel.buttonApply);
    Await("Finalization");
    Play(4);
    TakePicture("continue");
    // A drag without distance or duration is a tap, which is what lets the player continue.
    Drag({PointAt(0, 0.3f), PointAt(0, 0.3f)}, 0);
    Play(1);
    EXPECT_TRUE(result) << "the last clip has already ended, so the player must not wait after the tap";
}

TEST_F(SculptingOnScreen, FigureKeepsItsRotationWhenThePlayerGoesBack) {
    const auto cat = app.content.Load<MinigameEnvironment>("minigames/sculpting/Cat");
    cat->isSculptingGameplayStateSkippable = cat->isPolishingGameplayStateSkippable = true;
    Enter("Sculpting", "Cat");
    const auto paint = [this] {
        Await("Painting");
        Play(1.5);
        Choose(1);
        Play(1.5);
    };
    paint();
    Apply();
    Await("DecorChoosing");
    Play(1.5);
    Drag({PointAt(-0.7f, 0.2f), PointAt(-0.4f, 0.2f)}, 0.3);
    Play(2);
    // Taken after a pause, when the table no longer swings on after the drag.
    const float angle = Controller().Table.Angle();
    EXPECT_GT(std::abs(std::remainder(angle, 360.0f)), 5);
    GoBack();
    paint();
    EXPECT_NEAR(Controller().Table.Angle(), angle, 0.1f);
    Apply();
    Await("DecorChoosing");
    Play(1.5);
    EXPECT_NEAR(Controller().Table.Angle(), angle, 0.1f);
}

TEST_F(SculptingOnScreen, CameraCanStartElsewhere) {
    app.content.Load<MinigameConfig>("minigames/Sculpting")->table.states.at(1).startPosition = {{0, 4, -9}, 40, 90};
    OfferStonesFirst();
    Enter("Sculpting", "Cat");
    Apply();
    while (State() != "Sculpting") Frame();
    const Engine::SceneObject& camera = Controller().camera->Object();
    // Checked in the first frame of the step, since the camera leaves its start at once: its turn
    // of 90 has to be gone after 1.5.
    EXPECT_NEAR(camera.LocalPosition().y, 4, 0.1f);
    EXPECT_NEAR(camera.LocalEuler().y, 90, 2);
    Play(1.5);
    EXPECT_NEAR(camera.LocalEuler().y, 0, 0.1f);
}

TEST_F(SculptingOnScreen, SculptureFollowsItsDecoration) {
    Enter("Sculpting", "Cat");
    MainSculptureObject& sculpture = *Controller().sculpture;
    const Base::Vector3 initialPosition = sculpture.Object().LocalPosition();
    DecorAsset plinth;
    // Borrows the figure of a real decoration, but sets a place, rotation and scale for the
    // sculpture on it.
    plinth.figure = Controller().Environment().decorationAssets[0].figure;
    plinth.sculptureObjectExemplar =
        SculptureExemplar{.position = {0, 0.5f, 0}, .rotation = {0, 90, 0}, .scale = {0.5f, 0.5f, 0.5f}};
    sculpture.SetDecor({plinth}, 0);
    EXPECT_NEAR(sculpture.Object().LocalPosition().y - initialPosition.y, 0.5f, 0.001f);
    EXPECT_NEAR(sculpture.Object().LocalEuler().y, 90, 0.01f);
    EXPECT_NEAR(sculpture.Object().LocalScale().x, 0.5f, 0.001f);
    EXPECT_NEAR(sculpture.Decor()->LocalScale().x, 1, 0.001f) << "the decoration has to keep its size";
    sculpture.Decor()->SetLocalPosition({0, 0.2f, 0});
    Frame();
    // 0.5 from the decoration's settings and 0.2 from moving the decoration itself make 0.7.
    EXPECT_NEAR(sculpture.Object().LocalPosition().y - initialPosition.y, 0.7f, 0.001f)
        << "the sculpture has to follow its decoration";
    // Without such settings, and then without a decoration (index -1), the sculpture isn't sent
    // back to where it began.
    plinth.sculptureObjectExemplar = {};
    sculpture.SetDecor({plinth}, 0);
    sculpture.SetDecor({}, -1);
    Frame();
    EXPECT_NEAR(sculpture.Object().LocalPosition().y - initialPosition.y, 0.7f, 0.001f)
        << "without another decoration, the sculpture has to stay in place";
}

TEST_F(SculptingOnScreen, SwanIsWashedAndPainted) {
    OpenWindow();
    Enter("Sculpting", "Swan");
    EXPECT_EQ(State(), "Sculpting") << "a single stone needs no choice";
    BreakStone();
    Await("Polishing");
    const float angle = Controller().Table.Angle();
    Play(1);
    EXPECT_GT(std::abs(std::remainder(Controller().Table.Angle() - angle, 360.0f)), 8)
        << "the table has to turn by itself";
    PolishFigure(1);
    Await("Painting");
    Play(1);
    TakePicture("plain");
    Choose(1);
    Play(0.45);
    TakePicture("painting");
    Choose(2);
    // The second paint is chosen while the first is still spreading, and applied before it is
    // finished itself.
    Play(0.3);
    TakePicture("two paints");
    Apply();
    Play(0.2);
    EXPECT_EQ(State(), "Painting") << "the step has to wait for the last paint";
    Await("Finalization");
    Play(1);
    TakePicture("final");
    Play(3);
    ASSERT_TRUE(result);
    // The swan goes from painting straight to the end, so its data has no decoration.
    EXPECT_EQ(result->GetData(), R"({"material":"2"})") << "the last choice counts";
    const auto& subject = result->FinalRenderedResult.at(0).at(0).Subject;
    if (!PictureFolder().empty()) Engine::Files::Write(PictureFolder() + "/91-swan.png", ToPng(*subject->Image));
}

} // namespace QuonMinigames::DigIt
