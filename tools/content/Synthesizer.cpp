/*
 * Renders a recipe to samples. Render reads the notes of all voices first, because the length of
 * the channels follows from them, then lets Play add each note to the mix, and finally runs drive,
 * echo, room, the cut of silence and the loudness over whole channels. A loop keeps the length of
 * its steps: what rings on after its end is added at its beginning. One random generator with a
 * fixed seed serves all voices in turn, so an additional draw anywhere changes the random values
 * of everything that is generated after it.
 */
#include "tools/content/Synthesizer.h"

#include "base/Random.h"
#include "tools/content/SoundSources.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <sstream>
#include <stdexcept>

namespace ContentBuild {

void Voice::Describe(Base::Fields& f) {
    FIELDS(f, notes, start, step, scatter, partials, metal, noise, width, string, says, attack, decay, release, glide,
           vibrato, tremolo, drift, unison, volume, pan);
}

void Recipe::Describe(Base::Fields& f) { FIELDS(f, loudness, room, drive, echo, loop, voices); }

namespace {

// It is also the lower limit of the times that Play divides by, so an attack, glide or release of
// 0 is allowed.
constexpr float MinDuration = 0.0005f; // seconds; faster changes are heard as a click

struct Note {
    double start, length; // in seconds
    double frequency;
    std::size_t number; // index in its voice
    double level = 1;
};

/// Returns the frequency of a note such as "A4", "F#3" or "Bb5".
double FrequencyOf(std::string_view name) {
    static constexpr std::array<int, 7> semitones{9, 11, 0, 2, 4, 5, 7}; // from C up, for A to G
    const bool isAltered = name.size() == 3 && (name[1] == '#' || name[1] == 'b');
    // The length is tested first, so an empty name, as in "C4++E4", is refused before its
    // characters are read.
    if ((name.size() != 2 && !isAltered) || name[0] < 'A' || name[0] > 'G' || name.back() < '0' || name.back() > '9')
        throw std::runtime_error("\"" + std::string(name) + "\" is no note");
    const int alteration = !isAltered ? 0 : name[1] == '#' ? 1 : -1;
    // Counts semitones from A4, which is 9 above C4. "C5" gives 0 + 0 + 12 - 9 = 3, about 523 Hz;
    // "Bb3" gives 11 - 1 - 12 - 9 = -11, about 233 Hz.
    const int fromA4 = semitones[std::size_t(name[0] - 'A')] + alteration + 12 * (name.back() - '4') - 9;
    return 440 * std::exp2(fromA4 / 12.0);
}

/// Returns the notes of a voice, and when its last step ends.
std::pair<std::vector<Note>, double> Read(const Voice& voice) {
    if (std::min({voice.start, voice.step, voice.decay, voice.release, voice.width, voice.scatter.x}) < 0)
        throw std::runtime_error("a voice has a value below 0");
    std::vector<Note> notes;
    double time = voice.start;
    // The notes from `lastChord` on are those that "-" makes longer. `number` counts chords, so
    // all notes of a chord share it. Neither these nor the time are reset between lines, so a line
    // continues the one before.
    std::size_t lastChord = 0, number = 0;
    for (const std::string& line : voice.notes) {
        std::istringstream words(line);
        for (std::string word; words >> word;) {
            if (word == "|") continue;
            // With a step of 0.1, "C4+E4 - . -" gives two notes of 0.2 seconds at time 0. The
            // second "-" follows a pause and only lets time pass, and the steps end at 0.4.
            if (word == "-") {
                for (std::size_t i = lastChord; i < notes.size(); ++i) notes[i].length += voice.step;
            } else {
                lastChord = notes.size(); // after a pause, "-" makes nothing longer
                if (word != ".") {
                    std::istringstream chord(word);
                    for (std::string name; std::getline(chord, name, '+');)
                        notes.push_back({time, voice.step, FrequencyOf(name), number});
                    ++number;
                }
            }
            time += voice.step;
        }
    }
    return {std::move(notes), time};
}

/// Replaces each note by many small ones, as when a handful of coins falls.
std::vector<Note> Scatter(const std::vector<Note>& notes, Base::Vector3 scatter, bool isEven, Base::Random& random) {
    std::vector<Note> scattered;
    for (const Note& note : notes)
        for (int i = 0; i < static_cast<int>(scatter.x); ++i) {
            // Each small note gets its own delay of up to scatter.y seconds, detuning of up to
            // scatter.z semitones and level. Unless the result has to be even, as in a loop, later
            // ones are softer: a delay of 0.5 leaves 65 percent of the level.
            const float delay = random.Fraction(), detune = random.Float(-scatter.z, scatter.z),
                        level = random.Float(0.3f, 1);
            scattered.push_back({note.start + delay * scatter.y, note.length, note.frequency * std::exp2(detune / 12),
                                 note.number, isEven ? level : level * (1 - 0.7 * delay)});
        }
    return scattered;
}

// A decay above 0 alone decides how long a note sounds; its held length and the release then don't
// count. Render uses this for the end of the sound and Play for the number of samples, so both
// must keep to the same rule.
double LengthOf(const Voice& voice, const Note& note) {
    return voice.decay > 0 ? voice.decay : note.length + voice.release;
}

/// Generates a note, and calls `add(frame, value)` for each of its samples.
template <class Add>
void Play(const Voice& voice, const Note& note, double detune, Base::Random& random, Add&& add) {
    // `end` is the time of the final fade: the last fifth of a decaying note, such as 0.06 of 0.3
    // seconds, or otherwise the release.
    const double length = LengthOf(voice, note), end = voice.decay > 0 ? 0.2 * length : voice.release;
    const auto first = static_cast<std::size_t>(note.start * SampleRate),
               count = static_cast<std::size_t>(length * SampleRate);
    const auto source = MakeSource(voice, note.frequency, note.length, note.number, random);
    const float noiseOffset = random.Float(0, 1000); // random place in the noise from which the drift is taken
    double frequency = note.frequency, volume = voice.volume * note.level;
    for (std::size_t i = 0; i < count; ++i) {
        const double time = double(i) / SampleRate;
        if (i % 16 == 0) { // finer steps can't be heard
            const auto wave = [&](Base::Vector2 of) { return std::sin(2 * std::numbers::pi * of.y * time); };
            const double drift =
                voice.drift.x * (2 * Base::Noise(static_cast<float>(time) * voice.drift.y, noiseOffset + 0.5f) - 1);
            // The glide starts glide.x semitones away from the note and dies out; after glide.y
            // seconds about 2 percent of it is left. All offsets are added in semitones and only
            // then turned into a factor, so they sound alike at any pitch.
            const double semitones = voice.glide.x * std::exp(-4 * time / std::max(voice.glide.y, MinDuration)) +
                                     voice.vibrato.x * wave(voice.vibrato) + drift + detune;
            frequency = note.frequency * std::exp2(semitones / 12);
            // Tremolo only makes the note softer, between its full volume and 1 - tremolo.x of it.
            // The drift moves volume and pitch together: one semitone up is about 12 percent
            // louder.
            volume = voice.volume * note.level * (1 - voice.tremolo.x * (0.5 - 0.5 * wave(voice.tremolo))) *
                     std::exp2(drift / 6);
        }
        // Rises from 0 to 1 along half a cosine, without a corner at either end. It is used for
        // the attack and, with the time that is left, for the end.
        const auto smooth = [](double progress) {
            return 0.5 - 0.5 * std::cos(std::numbers::pi * std::min(progress, 1.0));
        };
        add(first + i, source->Next(frequency) * volume * smooth(time / std::max(voice.attack, MinDuration)) *
                           smooth((length - time) / std::max(end, double(MinDuration))));
    }
}

/// Filters a channel. A loop is filtered twice, so that its end is heard at its beginning.
template <class Change>
void Filter(Channel& channel, bool loop, Change&& change) {
    // Both passes read this copy, while `change` keeps its state from one to the next. The first
    // pass over a loop therefore only fills the delays with its end, and the second overwrites the
    // result.
    const Channel dry = channel;
    for (int pass = loop ? 0 : 1; pass < 2; ++pass)
        for (std::size_t i = 0; i < dry.size(); ++i) channel[i] = change(dry[i]);
}

/// Ring buffer that returns each sample some time later.
struct Delay {
    // At least one sample is kept, since an empty line could neither be read nor stepped through.
    explicit Delay(double seconds) : line(std::max<std::size_t>(1, static_cast<std::size_t>(seconds * SampleRate))) {}
    // What is written here before Step() comes back after line.size() steps.
    double& Oldest() { return line[at]; }
    void Step() { at = (at + 1) % line.size(); }

    Channel line;
    std::size_t at = 0;
};

void AddEcho(Channel& channel, Base::Vector2 echo, bool loop) {
    Delay delay(echo.x);
    Filter(channel, loop, [&](double dry) {
        // The echo is fed back, so it repeats. With an echo of {0.25, 0.5}, a click returns at
        // half its level after 0.25 seconds and at a quarter after 0.5.
        const double heard = dry + echo.y * delay.Oldest();
        delay.Oldest() = heard;
        delay.Step();
        return heard;
    });
}

/// Adds the reverberation of a room.
void AddRoom(Channel& channel, double wetLevel, bool loop, double spread) {
    struct Wall : Delay {
        using Delay::Delay;
        double soft = 0;
    };
    std::vector<Wall> walls;
    // The order counts: the first four walls are comb filters side by side, and the last two are
    // all-pass filters, one after the other. `spread` stretches the delays, so that the two
    // channels of a stereo sound differ.
    for (const double seconds : {0.0297, 0.0371, 0.0411, 0.0437, 0.005, 0.0017}) walls.emplace_back(seconds * spread);
    Filter(channel, loop, [&](double dry) {
        double wet = 0;
        for (std::size_t i = 0; i < walls.size(); ++i) {
            Wall& wall = walls[i];
            // This reference stays at the old place when Step() moves on, so the assignments to
            // `heard` below fill the slot that was just read.
            double& heard = wall.Oldest();
            wall.Step();
            if (i < 4) { // comb filter: repeats the sound, softer and duller each time
                wet += heard / 4;
                // Averaging with the previous value takes away high tones in each round. The
                // factor of 0.78 must stay below 1, or the sound would never fade.
                wall.soft = 0.6 * heard + 0.4 * wall.soft;
                heard = dry + 0.78 * wall.soft;
            } else { // all-pass filter: only blurs the sound
                const double before = heard;
                heard = wet + 0.5 * before;
                wet = before - 0.5 * heard;
            }
        }
        return dry + wetLevel * wet;
    });
}

double LoudestOf(const std::vector<Channel>& channels) {
    double loudest = 0;
    for (const Channel& channel : channels)
        for (const double value : channel) loudest = std::max(loudest, std::abs(value));
    return loudest;
}

/// Removes the end of a sound as soon as it can't be heard any more.
void CutSilence(std::vector<Channel>& channels) {
    // The limit is relative, about 74 decibels below the peak, because the loudness is only set
    // later.
    const double heard = 2e-4 * LoudestOf(channels);
    // Shared by all channels, so they are cut at the same frame, after the last one that is heard
    // in any of them.
    std::size_t end = 0;
    for (const Channel& channel : channels)
        for (std::size_t i = end; i < channel.size(); ++i)
            if (std::abs(channel[i]) > heard) end = i + 1;
    // 220 frames, or 5 milliseconds. They are kept after the last audible frame where there are as
    // many, and fade to exactly 0, so that the cut makes no click.
    constexpr std::size_t fade = SampleRate / 200;
    for (Channel& channel : channels) {
        channel.resize(std::min(channel.size(), end + fade));
        for (std::size_t i = 0; i < std::min(fade, channel.size()); ++i)
            channel[channel.size() - 1 - i] *= double(i) / fade;
    }
}

/// Brings a sound to its loudness. High peaks are compressed instead of being cut off.
void SetLoudness(std::vector<Channel>& channels, double loudness) {
    constexpr double extraLoudness = 3; // decibels on top of the recipes, to be as loud as other games
    // Decibels become a factor: a recipe with -20 whose sound measures -29 needs 12 more, which is
    // a gain of about 4.
    const double gain = std::pow(10, (loudness + extraLoudness - LoudnessOf(channels)) / 20);
    // leaves space for other sounds, and for peaks that encoding makes higher
    constexpr double linearRange = 0.6, softRange = 0.8 - linearRange;
    for (Channel& channel : channels)
        for (double& value : channel) {
            value *= gain;
            // Values up to 0.6 stay as they are, and what exceeds it is squeezed into the next
            // 0.2. A value of 1 becomes 0.6 + 0.2 * tanh(2), about 0.79, and none gets above 0.8.
            const double over = std::abs(value) - linearRange;
            if (over > 0) value = std::copysign(linearRange + softRange * std::tanh(over / softRange), value);
        }
}

} // namespace

double LoudnessOf(const std::vector<Channel>& channels) {
    constexpr std::size_t window = SampleRate / 10;
    // The first channel gives the number of frames for all, so they must have the same length. A
    // list without channels throws.
    const std::size_t frames = channels.at(0).size();
    std::vector<double> heard(frames);
    for (const Channel& channel : channels) {
        const auto smoothing = [](double frequency) {
            return 1 - std::exp(-2 * std::numbers::pi * frequency / SampleRate);
        };
        double low = 0, middle = 0;
        // small loudspeakers have no bass, and the ear is sensitive to high tones
        for (std::size_t i = 0; i < frames; ++i) {
            low += smoothing(120) * (channel[i] - low);
            middle += smoothing(1500) * (channel[i] - middle);
            // Subtracting a low-pass filtered copy leaves the tones above its limit: the first
            // difference removes bass, the second adds weight to high tones.
            const double value = channel[i] - low + 0.58 * (channel[i] - middle);
            // The power is averaged over the channels, so the same signal in two channels measures
            // as loud as in one.
            heard[i] += value * value / double(channels.size());
        }
    }
    double sum = 0, maximum = 0;
    for (std::size_t i = 0; i < frames; ++i) {
        // A running sum over the window: each step adds one frame and drops the one that leaves. A
        // sound shorter than the window is still divided by the whole window, so it measures
        // softer.
        sum += heard[i] - (i >= window ? heard[i - window] : 0);
        maximum = std::max(maximum, sum);
    }
    // The lower limit makes silence -120 decibels instead of the logarithm of 0.
    return 10 * std::log10(std::max(maximum / window, 1e-12));
}

std::vector<Channel> Render(const Recipe& recipe) {
    constexpr double roomTail = 0.7;
    Base::Random random(1);
    std::vector<std::vector<Note>> notes;
    double end = 0;
    for (const Voice& voice : recipe.voices) {
        auto [found, stepsEnd] = Read(voice);
        if (voice.scatter.x > 0) found = Scatter(found, voice.scatter, recipe.loop, random);
        // A loop ends with the last step of its longest voice, so that it repeats in time. Other
        // sounds last until their last note has died away.
        if (recipe.loop) end = std::max(end, stepsEnd);
        for (const Note& note : found)
            if (!recipe.loop) end = std::max(end, note.start + LengthOf(voice, note));
        notes.push_back(std::move(found));
    }
    if (!recipe.loop && recipe.room > 0) end += roomTail;
    // Leaves time until the echo has fallen to 1 percent. With {0.25, 0.5} that is about 6.6
    // repeats, or 1.7 seconds. The limit of 0.9 keeps the logarithm away from 0, which would make
    // the tail endless.
    if (!recipe.loop && recipe.echo.y > 0)
        end += recipe.echo.x * std::log(0.01) / std::log(std::min(recipe.echo.y, 0.9f));
    const auto frames = static_cast<std::size_t>(end * SampleRate);
    // This also covers a recipe without voices, and the remainders by `frames` below rely on it.
    if (!frames) throw std::runtime_error("there is nothing to hear");

    const bool isStereo = std::ranges::any_of(recipe.voices, [](auto& voice) { return voice.pan != 0; });
    std::vector<Channel> channels(isStereo ? 2 : 1, Channel(frames));
    for (std::size_t v = 0; v < notes.size(); ++v) {
        const Voice& voice = recipe.voices[v];
        // Pans with constant power: -1 gives an angle of 0 and only the left channel, 0 gives
        // about 0.71 in both, and 1 only the right.
        const double angle = (voice.pan + 1) * std::numbers::pi / 4;
        // With unison, three players start each note: one below, one at and one above its pitch,
        // each with a source of its own.
        for (const Note& note : notes[v])
            for (int player = voice.unison > 0 ? -1 : 0; player <= (voice.unison > 0 ? 1 : 0); ++player)
                Play(voice, note, player * voice.unison, random, [&](std::size_t frame, double value) {
                    if (frame >= frames && !recipe.loop) return;
                    // In a loop the remainder carries the end of a note to the beginning of the
                    // sound.
                    channels[0][frame % frames] += value * (isStereo ? std::cos(angle) : 1);
                    if (isStereo) channels[1][frame % frames] += value * std::sin(angle);
                });
    }

    if (recipe.drive > 0) {
        // Dividing by the peak makes the distortion independent of how many voices add up. The
        // lower limit avoids a division by 0 when all is silent.
        const double peak = std::max(LoudestOf(channels), 1e-9);
        for (Channel& channel : channels)
            for (double& value : channel) value = std::tanh(recipe.drive * value / peak);
    }
    for (std::size_t c = 0; c < channels.size(); ++c) {
        // Echo comes before the room, so that each repeat reverberates too.
        if (recipe.echo.y > 0) AddEcho(channels[c], recipe.echo, recipe.loop);
        if (recipe.room > 0) AddRoom(channels[c], recipe.room, recipe.loop, c == 0 ? 1 : 1.07);
    }
    if (!recipe.loop) CutSilence(channels);
    SetLoudness(channels, recipe.loudness);
    return channels;
}

} // namespace ContentBuild
