#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

/// Feeds damaged files to the code that reads them. A folder defines `Read` and `MemoryFor` in fuzz/<folder>, and its
/// tests call `ReadDamaged` with some sound files. The program <folder>_fuzz searches on its own for as long as one
/// likes.
namespace Fuzz {

using File = std::vector<std::uint8_t>;

/// Reads one file and checks what came of it. An exception refuses the file, which is fine.
void Read(std::span<const std::uint8_t> file);

/// How many bytes of memory reading and checking a file of this size may take.
std::size_t MemoryFor(std::size_t size);

/// Ends the program with these words if the condition does not hold.
void Require(bool condition, const char* promise);

/// Damages the files in many ways, the same ones in every run, and reads them. The program ends with the damaged file's
/// path when reading one crashes, hangs, breaks a promise, or takes more memory than it may. This goes on for a moment,
/// or for FUZZ_SECONDS, which ./test sets; with another FUZZ_SEED the damage is another. The sound files are put into
/// the folder FUZZ_CORPUS if there is one: start <folder>_fuzz from there.
void ReadDamaged(std::span<const File> sound);

} // namespace Fuzz
