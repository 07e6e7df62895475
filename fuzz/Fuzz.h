#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

// Feeds damaged files to the code that reads them. A folder defines `Read` and `MaxMemoryFor` in fuzz/<folder>, and its
// tests call `ReadDamaged` with some valid files. The program <folder>_fuzz searches for errors until it finds one or
// is stopped.
namespace Fuzz {

using File = std::vector<std::uint8_t>;

/// Reads one file and checks the result. May throw an exception to refuse the file.
void Read(std::span<const std::uint8_t> file);

/// Returns how many bytes of memory `Read` may use for a file of this size.
std::size_t MaxMemoryFor(std::size_t size);

/// Ends the program with this message if the condition doesn't hold.
void Require(bool condition, const char* promise);

/// Damages valid files in many ways and reads them, for one second or for FUZZ_SECONDS, which ./test sets. The damage
/// is the same in every run, unless FUZZ_SEED is changed. If reading crashes, hangs, breaks a promise or uses too much
/// memory, the program ends with the path of the damaged file. If FUZZ_CORPUS names a folder, the valid files are
/// written there: start <folder>_fuzz with them.
void ReadDamaged(std::span<const File> validFiles);

} // namespace Fuzz
