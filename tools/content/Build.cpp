/*
 * Makes every result of the steps below the target folder, but runs a job only if its fingerprint
 * differs from the one recorded in `.built` or its result is gone. All steps list their jobs
 * first, so a clash between sources stops the build before anything is written. Then the jobs run
 * in parallel, stale results are removed and the record is written anew. An error from a job is
 * thrown on only after that, and missing names are merely printed.
 */
#include "tools/content/Build.h"

#include "base/Parallel.h"
#include "engine/files/Files.h"
#include "tools/content/MissingNames.h"
#include "tools/content/Step.h"

#include <algorithm>
#include <cstdio>
#include <exception>
#include <map>
#include <sstream>
#include <stdexcept>

namespace ContentBuild {

namespace {

// The number goes into each fingerprint, so raising it makes all results of that step again. Do so
// when a step turns the same sources into something else.
constexpr Step Steps[] = {
    {"art", 4, FindAtlases},
    {"levels", 4, FindLevels},
    {"sounds", 4, FindSounds},
    {"files", 1, FindPlainFiles},
};

/// Returns a text that changes with the names and contents of the sources, but not with their times, which are new in
/// each checkout.
std::string Fingerprint(const Step& step, const Step::Job& job) {
    std::ostringstream text;
    text << step.name << ' ' << step.version << job.otherInputs;
    for (const Path& source : job.sources) {
        // A source that can't be read counts as empty here; the job itself has to complain about
        // it.
        const std::string content = Engine::Files::Read(source.string()).value_or("");
        text << '|' << source.filename().string() << ' ' << content.size() << ' ' << std::hash<std::string>()(content);
    }
    return text.str();
}

/// Fingerprints of the sources of each result. Empty if the result could not be built.
using Fingerprints = std::map<std::string, std::string>;

// The file holds pairs of lines, a result and then its fingerprint, so neither may contain a line
// break. Without the file the map is empty, and everything is built.
Fingerprints ReadFingerprints(const Path& file) {
    Fingerprints fingerprints;
    std::istringstream lines(Engine::Files::Read(file.string()).value_or(""));
    for (std::string result, fingerprint; std::getline(lines, result) && std::getline(lines, fingerprint);)
        fingerprints[result] = fingerprint;
    return fingerprints;
}

void Remove(const Path& result) {
    if (result.extension() == ".atlas")
        for (const Path& picture : PicturesOf(result)) remove(picture);
    // A file that is already gone is no error: this just returns false.
    remove(result);
}

} // namespace

/// Throws if there is a picture in another format, since the game would never show it.
static void CheckArt(const Path& content) {
    for (const Path& file : FilesBelow(content / "art"))
        if (file.extension() != ".svg")
            throw std::runtime_error(file.string() + ": pictures are drawn as .svg, and no others are used");
}

void Build(const Path& content, const Path& target) {
    CheckArt(content);
    const Path fingerprintsFile = target / ".built";
    const Fingerprints previous = ReadFingerprints(fingerprintsFile);
    Fingerprints current;
    std::map<std::string, Path> firstSources;            // by result
    std::vector<std::pair<Step::Job, std::string>> jobs; // with their fingerprints
    for (const Step& step : Steps) {
        for (Step::Job& job : step.findJobs(content, target)) {
            const std::string fingerprint = Fingerprint(step, job), result = job.result.string();
            const auto [source, isNew] = firstSources.try_emplace(result, job.sources.front());
            if (!isNew)
                throw std::runtime_error(job.sources.front().string() + ": " + source->second.string() +
                                         " is made into " + result + ", too. Delete one of these files");
            // The entry exists before any job runs, so the parallel jobs only assign to their own
            // elements and never change the map itself. Its text stays empty if the job fails. No
            // fingerprint is empty, so the next build tries again.
            const auto recorded = current.try_emplace(result).first;
            const auto found = previous.find(result);
            if (found != previous.end() && found->second == fingerprint && exists(target / job.result)) {
                recorded->second = fingerprint;
                continue;
            }
            std::printf("  %s: %s\n", step.name, result.c_str());
            jobs.emplace_back(std::move(job), fingerprint);
        }
    }
    std::exception_ptr error;
    try {
        Base::InParallel(jobs.size(), [&](std::size_t i) {
            const auto& [job, fingerprint] = jobs[i];
            job.make();
            current.at(job.result.string()) = fingerprint;
        });
    } catch (...) {
        error = std::current_exception(); // the results of the other jobs are still recorded
    }
    // Failed results are in `current` as well, so their older files stay.
    for (auto& [result, fingerprint] : previous)
        if (!current.contains(result)) Remove(target / result);

    std::string text;
    for (auto& [result, fingerprint] : current) text += result + '\n' + fingerprint + '\n';
    if (Engine::Files::Write(fingerprintsFile.string(), text) != Engine::FileResult::Done)
        throw std::runtime_error(fingerprintsFile.string() + " cannot be written");
    if (error) std::rethrow_exception(error);
    for (auto& missing : MissingNames(content)) std::printf("  missing: %s\n", missing.c_str());
}

std::vector<Path> FilesBelow(const Path& folder, std::string_view extension) {
    std::vector<Path> files;
    if (!exists(folder)) return files;
    for (auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.is_regular_file() && (extension.empty() || entry.path().extension() == extension))
            files.push_back(entry.path());
    // Directories are listed in no fixed order. Unsorted sources could change a fingerprint
    // without any change in the files.
    std::sort(files.begin(), files.end());
    return files;
}

std::vector<std::string> TextsIn(const Path& file) {
    const std::string text = Engine::Files::Read(file.string()).value_or("");
    std::vector<std::string> texts;
    for (std::size_t begin = text.find('"'); begin != text.npos; begin = text.find('"', begin)) {
        // Steps over the opening quote. In `a "bc" d` it is at 2, so the text runs from 3 to 5.
        // The end of a line closes a text, too, and a backslash has no special meaning.
        const std::size_t end = text.find_first_of("\"\n", ++begin);
        if (end == text.npos) break;
        texts.push_back(text.substr(begin, end - begin));
        begin = end + 1;
    }
    return texts;
}

} // namespace ContentBuild
