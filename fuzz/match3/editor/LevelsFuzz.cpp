#include "fuzz/Fuzz.h"
#include "tests/match3/editor/OpenedLevels.h"

/// Shows and plays each level that can be read, and opens it in the editor, even if playing has thrown an exception.
void Fuzz::Read(std::span<const std::uint8_t> file) {
    using namespace Puzzle;
    const auto level = DataSerializer(Match3::LevelClasses()).Deserialize<LevelData>(file, [](auto&) {});
    if (!level) return;
    static Match3::OpenedLevels screen;
    try {
        screen.PlayLevel(level);
    } catch (const std::exception&) {
    }
    screen.EditLevel(level);
}

/// Includes the pictures and sounds that are loaded meanwhile.
std::size_t Fuzz::MaxMemoryFor(std::size_t size) { return 1'000'000'000 + 1000 * size; }
