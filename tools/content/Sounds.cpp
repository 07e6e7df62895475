#include "base/Fields.h"
#include "base/Random.h"
#include "engine/content/JsonFields.h"
#include "engine/files/Files.h"
#include "tools/content/Step.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <sstream>
#include <stdexcept>

// A sound is written down as the voices that make it. content/README.md says how.

namespace ContentBuild {

namespace {

constexpr int Rate = 44100;
constexpr float Shortest = 0.0005f; // anything faster is heard as a click

struct Voice {
    std::vector<std::string> notes{"C5"};
    float start = 0, step = 0.1f;
    std::vector<Base::Vector3> partials{{1, 1, 1}};
    bool noise = false;
    float width = 0.5f;
    float attack = 0.003f, decay = 0.3f, release = 0.1f;
    Base::Vector2 glide;
    float volume = 1, pan = 0;

    void Describe(Base::Fields& f) {
        f("notes", notes)("start", start)("step", step)("partials", partials)("noise", noise)("width", width);
        f("attack", attack)("decay", decay)("release", release)("glide", glide)("volume", volume)("pan", pan);
    }
};

struct Recipe {
    float peak = 0.5f, room = 0;
    bool loop = false;
    std::vector<Voice> voices;

    void Describe(Base::Fields& f) { f("peak", peak)("room", room)("loop", loop)("voices", voices); }
};

struct Note {
    double start, length; // in seconds
    double frequency;
};

using Channel = std::vector<double>;

/// "A4", "F#3" or "Bb5"
double FrequencyOf(std::string_view name) {
    static constexpr std::array<int, 7> semitones{9, 11, 0, 2, 4, 5, 7}; // of A to G above C
    const bool isAltered = name.size() == 3 && (name[1] == '#' || name[1] == 'b');
    if ((name.size() != 2 && !isAltered) || name[0] < 'A' || name[0] > 'G' || name.back() < '0' || name.back() > '9')
        throw std::runtime_error("\"" + std::string(name) + "\" is no note");
    const int alteration = !isAltered ? 0 : name[1] == '#' ? 1 : -1;
    const int fromA4 = semitones[std::size_t(name[0] - 'A')] + alteration + 12 * (name.back() - '4') - 9;
    return 440 * std::exp2(fromA4 / 12.0);
}

/// The notes of a voice, and when its last step is over.
std::pair<std::vector<Note>, double> Read(const Voice& voice) {
    if (std::min({voice.start, voice.step, voice.decay, voice.release}) < 0)
        throw std::runtime_error("a voice has a time below 0");
    std::vector<Note> notes;
    double now = voice.start;
    std::size_t newest = 0;
    for (const std::string& line : voice.notes) {
        std::istringstream words(line);
        for (std::string word; words >> word;) {
            if (word == "|") continue;
            if (word == "-") {
                for (std::size_t i = newest; i < notes.size(); ++i) notes[i].length += voice.step;
            } else if (newest = notes.size(); word != ".") {
                std::istringstream chord(word);
                for (std::string name; std::getline(chord, name, '+');)
                    notes.push_back({now, voice.step, FrequencyOf(name)});
            }
            now += voice.step;
        }
    }
    return {std::move(notes), now};
}

double LengthOf(const Voice& voice, const Note& note) {
    return voice.decay > 0 ? voice.decay : note.length + voice.release;
}

/// What a band of this width around a frequency lets through, made as loud as it was.
struct Band {
    double first = 0, second = 0;
    double operator()(double input, double frequency, double width) {
        const double g = std::tan(std::numbers::pi * std::min(frequency, 0.45 * Rate) / Rate);
        const double band = (first + g * (input - second)) / (1 + g * (g + width));
        const double low = second + g * band;
        first = 2 * band - first;
        second = 2 * low - second;
        return band * std::sqrt(width * Rate / (std::numbers::pi * frequency));
    }
};

/// Calls `add(frame, value)` for the whole of a note.
template <class Add>
void Play(const Voice& voice, const Note& note, Base::Random& random, Add&& add) {
    const double length = LengthOf(voice, note);
    const auto first = static_cast<std::size_t>(note.start * Rate), count = static_cast<std::size_t>(length * Rate);
    double turns = 0;
    Band band;
    for (std::size_t i = 0; i < count; ++i) {
        const double time = double(i) / Rate;
        const double off =
            voice.glide.x == 0 ? 0 : voice.glide.x * std::exp(-4 * time / std::max(voice.glide.y, Shortest));
        const double frequency = note.frequency * std::exp2(off / 12);
        const auto fading = [&](double share) { // to a thousandth
            return voice.decay > 0 ? std::exp(-6.9 * time / (voice.decay * share)) : 1;
        };
        double value = 0;
        if (voice.noise)
            value = band(random.Real(-1, 1), frequency, voice.width) * fading(1);
        else
            for (const Base::Vector3& partial : voice.partials)
                if (frequency * partial.x < 0.45 * Rate)
                    value += partial.y * fading(partial.z) * std::sin(2 * std::numbers::pi * partial.x * turns);
        turns += frequency / Rate;

        const double end = voice.decay > 0 ? 0.2 * length : voice.release;
        const auto smooth = [](double share) { return 0.5 - 0.5 * std::cos(std::numbers::pi * std::min(share, 1.0)); };
        add(first + i,
            value * voice.volume * smooth(time / std::max(voice.attack, Shortest)) * smooth((length - time) / end));
    }
}

/// Adds what comes back from the walls. In a loop the end is heard in the beginning.
void AddRoom(Channel& channel, double share, bool loop, double spread) {
    struct Echo {
        Channel line;
        std::size_t at = 0;
        double soft = 0;
    };
    std::array<Echo, 6> echoes;
    constexpr std::array<double, 6> seconds{0.0297, 0.0371, 0.0411, 0.0437, 0.005, 0.0017};
    for (std::size_t i = 0; i < echoes.size(); ++i)
        echoes[i].line.resize(static_cast<std::size_t>(seconds[i] * spread * Rate));

    const Channel dry = channel;
    for (int round = loop ? 0 : 1; round < 2; ++round) {
        for (std::size_t i = 0; i < dry.size(); ++i) {
            double wet = 0;
            for (std::size_t e = 0; e < echoes.size(); ++e) {
                Echo& echo = echoes[e];
                double& heard = echo.line[echo.at];
                echo.at = (echo.at + 1) % echo.line.size();
                if (e < 4) { // repeats itself, softer and duller each time
                    wet += heard / 4;
                    echo.soft = 0.6 * heard + 0.4 * echo.soft;
                    heard = dry[i] + 0.78 * echo.soft;
                } else { // only blurs
                    const double before = heard;
                    heard = wet + 0.5 * before;
                    wet = before - 0.5 * heard;
                }
            }
            if (round == 1) channel[i] = dry[i] + share * wet;
        }
    }
}

std::vector<Channel> Render(const Recipe& recipe) {
    constexpr double tail = 0.7, fade = 0.05;
    std::vector<std::vector<Note>> notes;
    double end = 0;
    for (const Voice& voice : recipe.voices) {
        auto [found, written] = Read(voice);
        if (recipe.loop) end = std::max(end, written);
        for (const Note& note : found)
            if (!recipe.loop) end = std::max(end, note.start + LengthOf(voice, note));
        notes.push_back(std::move(found));
    }
    if (!recipe.loop && recipe.room > 0) end += tail;
    const auto frames = static_cast<std::size_t>(end * Rate);
    if (!frames) throw std::runtime_error("there is nothing to hear");

    const bool isStereo = std::ranges::any_of(recipe.voices, [](auto& voice) { return voice.pan != 0; });
    std::vector<Channel> channels(isStereo ? 2 : 1, Channel(frames));
    Base::Random random(1);
    for (std::size_t v = 0; v < notes.size(); ++v) {
        const Voice& voice = recipe.voices[v];
        const double angle = (voice.pan + 1) * std::numbers::pi / 4;
        for (const Note& note : notes[v])
            Play(voice, note, random, [&](std::size_t frame, double value) {
                if (frame >= frames && !recipe.loop) return;
                channels[0][frame % frames] += value * (isStereo ? std::cos(angle) : 1);
                if (isStereo) channels[1][frame % frames] += value * std::sin(angle);
            });
    }

    double loudest = 0;
    for (std::size_t c = 0; c < channels.size(); ++c) {
        if (recipe.room > 0) AddRoom(channels[c], recipe.room, recipe.loop, c == 0 ? 1 : 1.07);
        if (!recipe.loop && recipe.room > 0)
            for (std::size_t i = 0; i < std::size_t(fade * Rate); ++i)
                channels[c][frames - 1 - i] *= double(i) / (fade * Rate);
        for (const double value : channels[c]) loudest = std::max(loudest, std::abs(value));
    }
    for (Channel& channel : channels)
        for (double& value : channel) value *= recipe.peak / std::max(loudest, 1e-9);
    return channels;
}

std::string ToWav(const std::vector<Channel>& channels) {
    std::string wav;
    const auto add = [&](std::size_t number, int bytes) {
        for (; bytes > 0; --bytes, number >>= 8) wav += static_cast<char>(number);
    };
    const std::size_t frame = channels.size() * 2, size = channels[0].size() * frame;
    wav += "RIFF";
    add(36 + size, 4);
    wav += "WAVEfmt ";
    add(16, 4);
    add(1, 2); // plain samples
    add(channels.size(), 2);
    add(Rate, 4);
    add(Rate * frame, 4);
    add(frame, 2);
    add(16, 2);
    wav += "data";
    add(size, 4);
    for (std::size_t i = 0; i < channels[0].size(); ++i)
        for (const Channel& channel : channels)
            add(static_cast<std::uint16_t>(std::lround(std::clamp(channel[i], -1.0, 1.0) * 32767)), 2);
    return wav;
}

void MakeSound(const Path& source, const Path& result) {
    try {
        Recipe recipe;
        const auto read =
            Engine::FromJsonText(Engine::Files::Read(source.string()).value_or(""), recipe, {.strict = true});
        if (!read) throw std::runtime_error(read.GetError().ToText());
        if (Engine::Files::Write(result.string(), ToWav(Render(recipe))) != Engine::FileResult::Done)
            throw std::runtime_error("the sound cannot be written");
    } catch (const std::exception& error) {
        throw std::runtime_error(source.string() + ": " + error.what());
    }
}

} // namespace

/// Sounds that are written down as recipes.
std::vector<Step::Job> FindSounds(const Path& content, const Path& target) {
    std::vector<Step::Job> jobs;
    for (const Path& source : FilesBelow(content / "sounds", SoundRecipe)) {
        const Path result = source.lexically_relative(content).replace_extension(".wav");
        jobs.push_back({result, {source}, [source, to = target / result] { MakeSound(source, to); }});
    }
    return jobs;
}

} // namespace ContentBuild
