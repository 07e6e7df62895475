/*
 * Makes damaged copies of valid files and reads each one while memory, time and the reader's
 * promises are watched. ReadDamaged drives this with its own random damage, and
 * LLVMFuzzerTestOneInput with the inputs of libFuzzer; both go through ReadOne. It notes the file
 * in `currentFile` while it is being read, so that whatever ends the program, a broken promise,
 * the alarm or the address sanitizer, can still write that file to disk.
 */
#include "fuzz/Fuzz.h"

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <exception>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <optional>
#include <random>
#include <string>
#include <unistd.h>

#if __has_feature(address_sanitizer)
#    include <sanitizer/allocator_interface.h>
#    include <sanitizer/common_interface_defs.h>
#endif

namespace Fuzz {
namespace {

// Only a view: the bytes belong to the caller of ReadOne and must live until it returns.
std::optional<std::span<const std::uint8_t>> currentFile; // while it is read

void WriteFile(std::span<const std::uint8_t> file, const std::filesystem::path& path) {
    std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(file.data()), file.size());
}

void SaveCurrentFile() {
    if (!currentFile) return; // the error has another cause, such as a memory leak in a later test
    // The process id keeps programs that run at the same time from overwriting each other's file.
    const auto path = std::filesystem::temp_directory_path() / ("damaged-file-" + std::to_string(getpid()));
    WriteFile(*currentFile, path);
    std::cerr << "The file that did it: " << path << std::endl;
}

#if __has_feature(address_sanitizer)
/// Measures the most memory that was allocated at once since the last `Start`, beyond what was allocated then.
class Peak {
public:
    static void Start() {
        // Being static, the hooks are installed once, though Start runs for each file. Only an
        // allocation can raise the peak, so the hook for freeing does nothing. With 10 MB at the
        // start and at most 12 MB later, Size returns 2 MB.
        static const int hooks = __sanitizer_install_malloc_and_free_hooks(
            [](const volatile void*, std::size_t) { peak = std::max(peak, __sanitizer_get_current_allocated_bytes()); },
            [](const volatile void*) {});
        Require(hooks > 0, "memory can be measured");
        peak = baseline = __sanitizer_get_current_allocated_bytes();
    }
    static std::size_t Size() { return peak - baseline; }

private:
    static inline std::size_t baseline, peak;
};
#else
// Without the address sanitizer nothing is measured, and a size of 0 passes every limit.
struct Peak {
    static void Start() {}
    static std::size_t Size() { return 0; }
};
#endif

void ReadOne(std::span<const std::uint8_t> file) {
    currentFile = file;
    Peak::Start();
    // A standard exception is the allowed way to refuse a file. Anything else that is thrown is
    // not caught here.
    try {
        Read(file);
    } catch (const std::exception&) {
    }
    // Also checked after a refusal, so a reader may not allocate too much and then throw.
    // `currentFile` is reset only afterwards, because a failure here must still save the file.
    Require(Peak::Size() <= MaxMemoryFor(file.size()), "memory in proportion to the file");
    currentFile.reset();
}

/// Numbers that often cause trouble as a count, a length or an index.
constexpr std::int32_t oddNumbers[] = {0,   1,    -1,    2,     37,      127,       255,
                                       256, 1000, 32767, 65536, 1 << 24, INT32_MAX, INT32_MIN};

// The same seed and the same valid files give the same sequence of damaged files, so a failure can
// be repeated.
class Damage {
public:
    Damage(std::span<const File> validFiles, unsigned seed) : validFiles(validFiles), random(seed) {}

    File Next() {
        File file = PickFile(validFiles);
        // One to six changes, each applied to the result of the one before.
        for (auto count = 1 + RandomBelow(6); count > 0; --count) Change(file);
        return file;
    }

private:
    void Change(File& file) {
        // An earlier change may have erased everything, and RandomBelow can't take a limit of 0.
        if (file.empty()) return;
        const auto offset = RandomBelow(file.size());
        // Half of the lengths are at most 8 bytes, the others up to the whole file, and both are
        // cut at its end: in 100 bytes at offset 95, at most 5 remain.
        const auto length =
            std::min(file.size() - offset, RandomBelow(2) ? 1 + RandomBelow(8) : 1 + RandomBelow(file.size()));
        const auto first = file.begin() + offset;
        switch (RandomBelow(7)) {
        case 0: *first ^= 1 << RandomBelow(8); break;
        case 1: *first = std::uint8_t(RandomBelow(256)); break;
        case 2: Overwrite(file, offset, oddNumbers[RandomBelow(std::size(oddNumbers))]); break;
        // Writes a number close to the count of bytes left, like a length that is right or
        // slightly too small: in 100 bytes at offset 20, from 73 to 80.
        case 3: Overwrite(file, offset, std::int32_t(file.size() - offset - RandomBelow(8))); break;
        case 4: file.erase(first, first + length); break;
        case 5: { // repeat a part
            // Copied first, because a vector can't insert a range of its own elements.
            const File part(first, first + length);
            file.insert(file.begin() + RandomBelow(file.size()), part.begin(), part.end());
            break;
        }
        case 6: { // take over a part of another file
            // Valid files must not be empty here. The count is limited by both files, so the size
            // stays the same.
            const File& otherFile = PickFile(validFiles);
            const auto source = RandomBelow(otherFile.size());
            const auto count = std::min({length, otherFile.size() - source, file.size() - offset});
            std::copy_n(otherFile.begin() + source, count, first);
            break;
        }
        }
    }

    static void Overwrite(File& file, std::size_t offset, std::int32_t number) {
        // Copies bytes, as the offset may not be aligned for a number. Near the end only the part
        // that fits is written.
        std::memcpy(file.data() + offset, &number, std::min(sizeof number, file.size() - offset));
    }

    // Uses the remainder and not a standard distribution, whose results may differ between
    // libraries.
    std::size_t RandomBelow(std::size_t limit) { return random() % limit; }
    const File& PickFile(std::span<const File> files) { return files[RandomBelow(files.size())]; }

    std::span<const File> validFiles;
    std::mt19937 random;
};

} // namespace

void Require(bool condition, const char* promise) {
    if (condition) return;
    std::cerr << "Broken promise: " << promise << std::endl;
    SaveCurrentFile();
    std::abort();
}

void ReadDamaged(std::span<const File> validFiles) {
#if __has_feature(address_sanitizer)
    // Errors found by the sanitizer end the program without passing through Require, so it needs
    // its own way to save the file.
    __sanitizer_set_death_callback(SaveCurrentFile);
#endif
    if (const char* const corpus = std::getenv("FUZZ_CORPUS"))
        for (std::size_t i = 0; i < validFiles.size(); ++i)
            WriteFile(validFiles[i], std::filesystem::path(corpus) / std::to_string(i));

    std::signal(SIGALRM, [](int) { Require(false, "an end within ten seconds"); });
    const char *const seed = std::getenv("FUZZ_SEED"), *const seconds = std::getenv("FUZZ_SECONDS");
    Damage damage(validFiles, seed ? std::atoi(seed) : 1);
    std::int64_t count = 0;
    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + std::chrono::seconds(seconds ? std::atoi(seconds) : 1);
    Clock::time_point alarmTime;
    for (auto now = Clock::now(); now < end; now = Clock::now(), ++count) {
        // setting the alarm each time would take longer than reading a file
        if (now - alarmTime > std::chrono::seconds(1)) {
            // The alarm is renewed about once a second, so a file that hangs is stopped after nine
            // to ten seconds.
            alarm(10);
            alarmTime = now;
        }
        // The temporary file lives until the end of this statement, as long as `currentFile` needs
        // it.
        ReadOne(damage.Next());
    }
    // Otherwise the pending alarm would end the program during a later test.
    alarm(0);
    if (seconds) std::cerr << count << " damaged files" << std::endl;
}

} // namespace Fuzz

// The entry point that libFuzzer calls for each input. Failures abort instead of returning.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* file, std::size_t size) {
    Fuzz::ReadOne({file, size});
    return 0;
}
