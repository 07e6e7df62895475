/*
 * Plays whole levels together with their views and compares the outcome with a run without views,
 * with an earlier round or with fresh views. The fixture records each tick and each command with
 * the hash of the game after it, so a run can be repeated step by step. PlayOnScreen gives the
 * game and the player fixed seeds, without which two runs could not be compared. Further tests
 * count scene objects, describe pictures and read the counters of the pool to see how views are
 * reused.
 */
#include "base/Random.h"
#include "base/Text.h"
#include "match3/rules/elements/Health.h"
#include "match3/view/pieces/RegisterPieces.h"
#include "tests/match3/rules/composition/SeededPlayer.h"
#include "tests/match3/view/BoardOnScreen.h"

#include <set>
#include <variant>

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

/// Plays levels of the game on screen, always with the same moves.
struct WholeLevels : BoardOnScreen {
    struct Step {
        std::variant<DeltaTime, std::shared_ptr<const ICommand>> action;
        std::uint64_t hash; // of the game after this step
    };
    std::vector<Step> steps;
    // Steps before this index were recorded before StartGameplay, so a replay has to make that
    // call at the same place.
    std::size_t stepsBeforePlay = 0;

    WholeLevels() {
        RegisterPieces(app.content);
        chip = app.content.Load<Engine::SceneObject>("match3/CellObjectChip");
    }
    void Tick(DeltaTime dTime) override {
        BoardOnScreen::Tick(dTime);
        steps.push_back({dTime, game->StateHash()});
    }
    void Action(std::shared_ptr<const ICommand> command) override {
        BoardOnScreen::Action(command);
        // The base class gets a copy first. Moving the command any earlier would hand it an empty
        // pointer, and the hash has to include the effect of the command.
        steps.push_back({std::move(command), game->StateHash()});
    }
    void PlayOnScreen(const std::shared_ptr<const LevelData>& level, double seconds) {
        game = std::make_unique<Game>(GameLevelRules(), level, GameOptions{.RandomSeed = 5});
        game->Start();
        Show(*game);
        stepsBeforePlay = steps.size();
        game->Board().StartGameplay();
        SeededPlayer player(*game, 5);
        // With 0 seconds the level is shown and started but no move is made; 30 seconds give about
        // 1200 frames.
        for (double time = 0; time < seconds; time += 0.025) {
            if (auto command = player.Decide()) Action(std::move(command));
            app.RunFrame(0.025);
        }
    }
    /// Returns the number of all scene objects. Of pooled copies of one template only the largest counts, because their
    /// number is random.
    std::size_t CountObjects() const {
        std::size_t count = 0;
        std::map<std::string, std::size_t> pooledSizes;
        for (auto& scene : app.scenes.All())
            for (auto& root : scene->Roots())
                root->Walk(Engine::Inactive::Too, [&](auto& object) {
                    // An object in a pooled copy is not counted by itself but through the size of
                    // the whole copy. Copies are grouped by name: two of them with 3 and 5 objects
                    // add 5, not 8.
                    if (const auto* pooled = object.template GetAbove<PoolObject>()) {
                        auto& size = pooledSizes[pooled->Object().Name()];
                        size = std::max(size, SizeOf(pooled->Object()));
                    } else
                        ++count;
                    // False lets the walk go on to the remaining objects.
                    return false;
                });
        for (const auto& [name, size] : pooledSizes) count += size;
        return count;
    }
    static std::size_t SizeOf(const Engine::SceneObject& object) {
        std::size_t size = 0;
        object.Walk(Engine::Inactive::Too, [&](auto&) {
            ++size;
            return false;
        });
        return size;
    }
};

} // namespace

TEST_F(WholeLevels, ViewsDoNotAffectTheSimulation) {
    const auto& level = GameLevels().at("0007");
    PlayOnScreen(level, 30);
    // Has the same rules, level and seed, but no view. If showing the game changed it, the hashes
    // would part, and ASSERT stops at the first step that differs.
    Game replay(GameLevelRules(), level, {.RandomSeed = 5});
    replay.Start();
    for (std::size_t i = 0; i < steps.size(); ++i) {
        if (i == stepsBeforePlay) replay.Board().StartGameplay();
        if (const auto* time = std::get_if<DeltaTime>(&steps[i].action))
            replay.Tick(*time);
        else
            replay.Action(std::get<std::shared_ptr<const ICommand>>(steps[i].action));
        ASSERT_EQ(replay.StateHash(), steps[i].hash) << "step " << i;
    }
    // Makes sure that a real game was compared, as the loop would also pass with no steps.
    EXPECT_GT(steps.size(), 1000u);
    view.Destroy();
}

TEST_F(WholeLevels, LeaveNoObjectsBehind) {
    std::size_t counts[2];
    // The first round may leave copies in the pool, so it serves as the measure. The second plays
    // the same levels and must not add anything to it.
    for (std::size_t& count : counts) {
        for (auto& [name, level] : SomeGameLevels()) {
            PlayOnScreen(level, 4);
            view.Destroy();
        }
        // Lets effects that are still running come to their end before the count.
        Play(3);
        count = CountObjects();
    }
    EXPECT_EQ(counts[0], counts[1]);
}

TEST_F(WholeLevels, ReusedViewsLookLikeNewOnes) {
    // Views come from a pool: what one has hidden, turned or shrunk in its last game must not stay so.
    const auto rounded = [](float value) { return std::lround(value * 50); };
    // Describes each picture by sprite, state and place, rounded to steps of 0.02 so that 0.499
    // and 0.501 agree. A multiset ignores the order of the objects but still notices a missing or
    // doubled one.
    const auto describePictures = [&] {
        std::multiset<std::string> seen;
        for (const auto* picture : view.Object().GetAllBelow<Engine::SpriteRenderer>()) {
            const std::string sprite = app.content.AddressOf(picture->sprite.get());
            if (sprite.starts_with("match3/IceBubble") || sprite == "match3/DynamiteClock") continue; // drift about
            if (sprite.empty()) continue;
            const auto& matrix = picture->Object().WorldMatrix();
            // The transformed diagonal shows turning, mirroring and scaling in a single vector.
            const Base::Vector3 at = matrix.Point({}), corner = matrix.Direction({1, 1, 0});
            seen.insert(Base::Format("{0} {1} {2} at {3} {4} by {5} {6}", sprite, picture->IsEnabled(),
                                     rounded(picture->color.a), rounded(at.x), rounded(at.y), rounded(corner.x),
                                     rounded(corner.y)));
        }
        return seen;
    };
    const auto show = [&](auto& level) {
        // Starts the random numbers anew, since views that draw different ones could differ
        // without any leftover from an earlier game.
        app.random = Base::Random(5);
        PlayOnScreen(level, 0);
        Play(0.5);
    };
    std::map<std::string, std::multiset<std::string>> whenNew;
    for (auto& [name, level] : GameLevels()) {
        // With the cache emptied before each level, its pictures come from new views.
        pool.DestroyCache({});
        show(level);
        whenNew[name] = describePictures();
        view.Destroy();
    }
    for (auto& [name, level] : GameLevels()) {
        show(level);
        // Twelve explosions on each cell within 4.8 seconds wear the views down before they go
        // back to the pool, from which the last loop takes them.
        for (int hit = 0; hit < 12; ++hit) {
            for (Cell& cell : game->Board().AllCells()) Hit(&cell, Damage(*game, DamageType::Explosion, 1));
            Play(0.4);
        }
        view.Destroy();
    }
    for (auto& [name, level] : GameLevels()) {
        show(level);
        EXPECT_EQ(describePictures(), whenNew[name]) << name;
        view.Destroy();
    }
}

TEST_F(WholeLevels, EffectsOfPiecesAreCreatedAhead) {
    const auto load = [this](const char* name) {
        return app.content.Load<Engine::SceneObject>(std::string("match3/") + name);
    };
    pool.Init(app.content.Load<PrewarmMap>("match3/PrewarmMap"));
    for (const char* piece : {"CellObjectBank", "CellObjectIce", "CellObjectChip"})
        pool.PrewarmObject(*load(piece), 1, 1);
    // Copies are made over several frames, so the counts below are reached only after some
    // waiting.
    Play(2); // two copies a frame
    for (const char* effect : {"BankWreck", "BankUnlocked", "IceTwinkle", "HintGlow"})
        EXPECT_EQ(pool.GetInstanceCount(load(effect)->Id()), 2u) << effect;
    EXPECT_EQ(pool.GetInstanceCount(load("BurstRed")->Id()), 18u) << "the pool needs as many copies as the list says";
}

TEST_F(WholeLevels, FewObjectsAreCreatedWhileTheyArePlayed) {
    pool.Init(app.content.Load<PrewarmMap>("match3/PrewarmMap"));
    PlayOnScreen(GameLevels().at("0007"), 0);
    Play(3); // the goals are shown
    // The counters already include the start of the level, so only the differences from here on
    // are judged.
    const int madeBefore = pool.StatInstNonePool, reusedBefore = pool.StatInstPool;
    // PlayOnScreen made no move in its 0 seconds, so this player begins with the first one. Its
    // 1200 frames last 30 seconds.
    SeededPlayer player(*game, 5);
    for (int i = 0; i < 1200; ++i) {
        if (auto command = player.Decide()) Action(std::move(command));
        app.RunFrame(0.025);
    }
    EXPECT_GT(pool.StatInstPool - reusedBefore, 200);
    EXPECT_LT(pool.StatInstNonePool - madeBefore, 25) << "hardly any object may be made outside of the pool";
    view.Destroy();
}
