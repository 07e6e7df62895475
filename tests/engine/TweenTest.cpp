/*
 * Tests tweens and sequences by running simulated frames and comparing the object's position and a
 * log of callbacks. Noted() builds the usual tween, whose start, completion and end leave
 * different marks, so that the log shows what happened in which order. Frames() advances by 0.125
 * s at a time, which binary numbers hold exactly: eight frames are one second without rounding.
 * Movement needs frames, while killing or completing a tween calls its callbacks at once.
 */
#include "engine/motion/Moves.h"
#include "engine/scene/Scenes.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace Engine;
using Base::Vector3;

namespace {

struct TweenTest : testing::Test {
    TestApplication app{"content"};
    // Refers into `app`, which therefore has to be declared first.
    SceneObject& object = app.scenes.Add("object");
    std::string calls;

    /// Returns a callback that adds `text` to `calls`.
    std::function<void()> Note(std::string text) {
        return [this, text] { calls += text + " "; };
    }
    /// Moves the object to x = 1. Adds "name<" to `calls` at the start, "name>" on completion, and "name." when the
    /// tween ends, completed or not.
    Tween Noted(std::string name, float seconds) {
        return MoveLocalTo(object, {1, 0, 0}, seconds)
            .SetEase(Ease::Linear)
            .OnStart(Note(name + "<"))
            .OnComplete(Note(name + ">"))
            .OnEnd(Note(name + "."));
    }
    void Frames(int count, double seconds = 0.125) {
        while (count-- > 0) app.RunFrame(seconds);
    }
    /// Returns `calls`, and empties it.
    std::string Take() { return std::exchange(calls, {}); }
    float X() const { return object.LocalPosition().x; }
};

} // namespace

TEST_F(TweenTest, ReadsItsStartValueInTheNextFrame) {
    struct Maker : Component {
        Tween made;
        void Update() override {
            // Made during the first frame, the tween reads its start in the second, when x is 2.
            // An eighth of the way to 10 then gives 2 + 8 / 8 = 3.
            if (!made) made = MoveLocalTo(Object(), {10, 0, 0}, 1).SetEase(Ease::Linear);
        }
    };
    auto& maker = object.Add<Maker>();
    Frames(1);
    object.SetLocalPosition({2, 0, 0});
    Frames(1);
    EXPECT_FLOAT_EQ(X(), 3);
    Frames(7);
    EXPECT_FLOAT_EQ(X(), 10);
    EXPECT_TRUE(maker.made.IsComplete());
}

TEST_F(TweenTest, CanBeKilledOrCompleted) {
    // Complete() calls just the sequence's own completion, CompleteAll() also the outstanding
    // callbacks of its parts. The parts end before the sequence, even "b", which has not started
    // by then.
    struct {
        const char* how;
        void (Tween::*end)();
        const char* calls;
        float x;
    } const cases[] = {{"killed", &Tween::Kill, "a. b. all. ", 0.5f},
                       {"completed", &Tween::Complete, "all> a. b. all. ", 1},
                       {"completed with all", &Tween::CompleteAll, "a> b< b> call all> a. b. all. ", 1}};
    for (const auto& [how, end, expected, x] : cases) {
        object.SetLocalPosition({});
        Sequence sequence = NewSequence();
        sequence.Append(Noted("a", 1)).Append(Noted("b", 1)).Append(Note("call"));
        sequence.OnComplete(Note("all>")).OnEnd(Note("all."));
        Frames(4);
        EXPECT_EQ(Take(), "a< ") << how;
        (sequence.*end)();
        (sequence.*end)();
        // The end was requested twice, but each callback must have run just once.
        EXPECT_EQ(Take(), expected) << how;
        EXPECT_FLOAT_EQ(X(), x) << how;
    }
    Noted("natural", 0.25f).OnEnd(Note("second"));
    Frames(3);
    EXPECT_EQ(Take(), "natural< natural> natural. second ");
    EXPECT_EQ(app.tweens.Count(), 0u);
}

TEST_F(TweenTest, SequenceKeepsItsOrderInALongFrame) {
    // "a" and "with a" start at 0, the pause lasts from 1 to 1.5, and "half gone" from -0.5 to
    // 0.5. A single frame of 10 s passes them all, yet the calls come in order of time. The parts
    // end last, together with the sequence.
    NewSequence()
        .Append(Note("0"))
        .Append(Noted("a", 1))
        .Join(Note("with a"))
        .Insert(0.5f, Note("half"))
        .Insert(0.25f, Note("quarter"))
        .AppendPause(0.5f)
        .Append(Note("1.5"))
        .Insert(-0.5f, Noted("half gone", 1));
    Frames(1, 10);
    EXPECT_EQ(Take(), "0 a< with a half gone< quarter half half gone> a> 1.5 a. half gone. ");
}

TEST_F(TweenTest, LoopsForwardOrBackAndForth) {
    Tween tween = Noted("a", 1).SetLoops(2, Loop::BackAndForth);
    // 1.5 s are the way there and half the way back.
    Frames(12);
    EXPECT_FLOAT_EQ(X(), 0.5f);
    Frames(4);
    EXPECT_FLOAT_EQ(X(), 0);
    EXPECT_FALSE(tween.Exists());

    const float before = X();
    // Each loop adds 1 to x. The frames below make 3.125 s in all, just past the end of the third
    // loop.
    Noted("further", 1).SetLoops(3, Loop::Onward);
    Frames(12);
    const float halfway = X() - before;
    Frames(13);
    EXPECT_FLOAT_EQ(X() - before, 3);
    EXPECT_GT(halfway, 1) << "each loop must continue where the last one ended";

    Take();
    Sequence repeated = NewSequence();
    repeated.Append(Note("tick")).AppendPause(0.25f).SetLoops(3);
    NewSequence().Append(Note("once")).SetLoops(Tween::Endless); // has no length
    NewSequence().AppendPause(-1).Append(Note("early"));
    // In these 0.75 s, ticks are due at 0, 0.25 and 0.5 s. The sequence without length runs once
    // although it is endless, and the negative pause doesn't delay "early".
    Frames(6);
    EXPECT_EQ(Take(), "tick once early tick tick ");

    int ticks = 0; // the length is no round number, so multiples of it are rounded
    // A loop lasts 1.900001 s and the frames make 1330 s. The last tick is due at 699 x 1.900001 =
    // 1328.1 s, and with the one at 0 that makes 700.
    NewSequence().Append([&] { ++ticks; }).AppendPause(1e-6f).AppendPause(1.9f).SetLoops(Tween::Endless);
    Frames(7000, 0.19);
    EXPECT_EQ(ticks, 700) << "no loop may be left out";
}

TEST_F(TweenTest, EndsWithTheObjectItIsTiedTo) {
    SceneObject& owner = app.scenes.Add("owner");
    Noted("tied", 1).TieTo(owner);
    // Completes when the owner is deactivated, while the tween above runs on until the owner is
    // destroyed.
    Noted("finished", 1).TieTo(owner, WhenGone::CompleteWhenNotLive);
    Frames(1);
    owner.SetActive(false);
    Frames(1);
    EXPECT_EQ(Take(), "tied< finished< finished> finished. ");
    owner.Destroy();
    Frames(1);
    EXPECT_EQ(Take(), "tied. ");

    Noted("orphan", 1).SetTag(object);
    Frames(1);
    // Now the moved object itself goes, and the tween ends without completing. X() reads this
    // object, so it can't be used after this.
    object.DestroyNow();
    Frames(2);
    EXPECT_EQ(Take(), "orphan< orphan. ");
}

TEST_F(TweenTest, CallbacksMayKillAndStartTweens) {
    Tween self;
    self = Noted("a", 0.25f);
    // The first step ends "b" before it has started, hence no "b<" in the log.
    self.OnStep([&] {
        self.Kill();
        app.tweens.KillAll("group");
        Noted("next", 0);
    });
    Noted("b", 1).SetTag("group");
    Frames(2);
    EXPECT_EQ(Take(), "a< a. b. next< next> next. ");
    EXPECT_FLOAT_EQ(X(), 1);
}

TEST_F(TweenTest, OnlyCompletingAGroupIncludesWhatCallbacksStart) {
    const auto startChain = [this] {
        // The move leaves no mark, just its successor does. KillAll() lets the successor run,
        // while CompleteAll() completes it too, before its first frame and so without "next<".
        MoveLocalTo(object, {}, 1).SetTag("group").OnEnd([this] { Noted("next", 0.125f).SetTag("group"); });
    };
    startChain();
    app.tweens.KillAll("group");
    Frames(2);
    EXPECT_EQ(Take(), "next< next> next. ");
    startChain();
    app.tweens.CompleteAll("group");
    EXPECT_EQ(Take(), "next> next. ");
}

TEST_F(TweenTest, PunchesAndShakesEndAtTheirStart) {
    object.SetLocalPosition({1, 2, 3});
    PunchPosition(object, {0, 1, 0}, 0.5f);
    // Waits until the punch is over, as both change the position.
    ShakePosition(object, {1, 1, 0}, 0.5f).SetDelay(0.5f);
    bool moved = false;
    for (int i = 0; i < 12; ++i) {
        Frames(1, 0.1);
        moved |= object.LocalPosition() != Vector3(1, 2, 3);
    }
    EXPECT_TRUE(moved);
    EXPECT_NEAR((object.LocalPosition() - Vector3(1, 2, 3)).Length(), 0, 1e-4);

    PunchScale(object, {0.25f, 0.25f, 0}, 0.4f, 4); // starts again before the first punch has ended
    Frames(2, 0.05);
    // The scale is off its normal value now. Taking it as the value to return to would leave the
    // object with a wrong size.
    PunchScale(object, {0.25f, 0.25f, 0}, 0.4f, 4);
    Frames(12, 0.05);
    EXPECT_NEAR((object.LocalScale() - Vector3::One).Length(), 0, 1e-4);
}

TEST_F(TweenTest, FollowsAPathAtConstantSpeed) {
    MoveAlong(object, {{1, 0, 0}, {9, 0, 0}}, 1).SetEase(Ease::Linear);
    // The path is 9 units long, so half the time leads to 4.5. With equal time for each section, x
    // would be 1.
    Frames(4);
    EXPECT_NEAR(X(), 4.5f, 0.05f);
    Frames(4);
    EXPECT_FLOAT_EQ(X(), 9);
}

TEST(Ease, StartsAtZeroAndEndsAtOne) {
    for (int kind = Ease::Linear; kind <= Ease::InOutBounce; ++kind) {
        const Ease ease = static_cast<Ease::Kind>(kind);
        EXPECT_NEAR(ease.At(0), 0, 1e-3) << "ease " << kind;
        EXPECT_NEAR(ease.At(1), 1, 1e-3) << "ease " << kind;
        // Curves made of two halves must not jump where these meet.
        EXPECT_NEAR(ease.At(0.49999f), ease.At(0.50001f), 1e-2) << "ease " << kind;
    }
    EXPECT_GT(Ease::Named("OutBack").At(0.6f), 1);
}
