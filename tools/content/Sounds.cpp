/*
 * Turns each sound recipe below the content folder into a job that renders it and writes an Ogg
 * file. FindSounds only lists the jobs; a recipe is read when the `make` of its job runs. That
 * call fills in the named instruments, renders, encodes and writes, and any exception on the way
 * is thrown again with the path of the recipe in front.
 */
#include "engine/content/JsonFields.h"
#include "engine/files/Files.h"
#include "engine/sound/SoundClip.h"
#include "tools/content/Step.h"
#include "tools/content/Synthesizer.h"

#include <stdexcept>

// Sounds are described by the voices that make them. content/README.md explains the format.

namespace ContentBuild {

namespace {

Engine::Json ReadFile(const Path& file) {
    // A file that can't be read is parsed as empty text, so it takes the same path as one with bad
    // content.
    auto json = Engine::Json::Parse(Engine::Files::Read(file.string()).value_or(""));
    if (!json) throw std::runtime_error(json.GetError().ToText());
    return std::move(*json);
}

/// A voice may name an instrument. Its own fields then only have to say what is different.
Recipe ReadRecipe(const Path& source, const Path& instruments) {
    Engine::Json json = ReadFile(source);
    const Engine::Json knownInstruments = exists(instruments) ? ReadFile(instruments) : Engine::Json();
    Engine::Json voices = Engine::Json::List();
    for (const Engine::Json& description : json["voices"].Entries()) {
        Engine::Json voice = Engine::Json::Object();
        if (const std::string name = description["instrument"].Text(""); !name.empty()) {
            if (!knownInstruments.Has(name)) throw std::runtime_error("there is no instrument \"" + name + '"');
            voice = knownInstruments[name];
        }
        // The order matters: the voice starts as a copy of the instrument, and its own fields are
        // laid over it. "instrument" has to go afterwards, since Voice describes no such field and
        // the recipe is read strictly.
        voice.Merge(description);
        voice.Remove("instrument");
        voices.Add(std::move(voice));
    }
    json.Set("voices", std::move(voices));

    Recipe recipe;
    if (const auto read = Engine::FromJson(json, recipe, {.strict = true}); !read)
        throw std::runtime_error(read.GetError().ToText());
    return recipe;
}

void MakeSound(const Path& source, const Path& instruments, const Path& result) {
    try {
        if (Engine::Files::Write(result.string(), Engine::ToOgg(Render(ReadRecipe(source, instruments)), SampleRate)) !=
            Engine::FileResult::Done)
            throw std::runtime_error("the sound cannot be written");
    } catch (const std::exception& error) {
        throw std::runtime_error(source.string() + ": " + error.what());
    }
}

} // namespace

std::vector<Step::Job> FindSounds(const Path& content, const Path& target) {
    const Path instruments = content / Instruments;
    std::vector<Step::Job> jobs;
    for (const Path& source : FilesBelow(content / "sounds", SoundRecipe)) {
        const Path result = source.lexically_relative(content).replace_extension(".ogg");
        std::vector<Path> sources{source};
        // The instruments are a source of each sound, even of one that names none, so a change to
        // them builds all sounds again.
        if (exists(instruments)) sources.push_back(instruments);
        // The paths are captured by value because the job runs after this function has returned.
        jobs.push_back({result, std::move(sources), [=, to = target / result] { MakeSound(source, instruments, to); }});
    }
    return jobs;
}

} // namespace ContentBuild
