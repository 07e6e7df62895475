#include "fuzz/Fuzz.h"
#include "puzzle/levels/DataSerializer.h"
#include "serializer/DataClasses.h"
#include "tests/puzzle/game/Marbles.h"

/// Every level that can be read from a damaged file can also be stored and played.
void Fuzz::Read(std::span<const std::uint8_t> file) {
    static const OrderedSerializer::DataClasses classes = [] {
        OrderedSerializer::DataClasses result;
        Marbles::AddDataClasses(result);
        return result;
    }();
    const Puzzle::DataSerializer serializer(classes);
    const auto level = serializer.Deserialize<Puzzle::LevelData>(file, [](auto&) {});
    if (!level) return;

    const auto stored = serializer.Serialize(level.get());
    const auto reread = serializer.Deserialize<Puzzle::LevelData>(
        stored, [](auto&) { Require(false, "a stored level is read without a problem"); });
    Require(AreEqual(*level, *reread), "a stored level comes back as it was");

    Puzzle::Game game(Marbles::MakeRules(), level);
    game.Start();
    for (int tick = 0; tick < 10; ++tick) game.Tick(Puzzle::DeltaTime(50));
}

/// The smallest file can ask for the largest board.
std::size_t Fuzz::MaxMemoryFor(std::size_t size) { return 10'000'000 + 200 * size; }
