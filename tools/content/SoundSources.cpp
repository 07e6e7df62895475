/*
 * Makes the raw samples of a note in one of four ways, chosen by the fields of its voice. Each
 * call of Next() returns one sample and moves the state on by one sample, so it must be called
 * once per sample, in order. The frequency may change between calls, but a plucked string keeps
 * the one it was made with. Some sources hold references to the voice or the random generator,
 * which therefore must outlive them.
 */
#include "tools/content/SoundSources.h"

#include "base/Random.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <sstream>
#include <stdexcept>
#include <utility>

namespace ContentBuild {

namespace {

// Stays below half the sample rate, above which tones would fold back as wrong ones, and where the
// tangent in Band would grow without limit.
constexpr double MaxFrequency = 0.45 * SampleRate;

/// Returns the factor for each sample with which a sound falls to a thousandth within `seconds`; 0 = it never fades.
double FadeOver(double seconds) { return seconds > 0 ? std::exp(-6.9 / (seconds * SampleRate)) : 1; }

// Takes turns instead of radians: 0.25 gives 1.
double Sine(double turns) { return std::sin(2 * std::numbers::pi * turns); }

/// Band-pass filter. The middle of the band isn't changed.
struct Band {
    double first = 0, second = 0;
    // `width` is relative to the frequency, so a smaller one rings longer. The coefficients are
    // computed anew for each sample while the state is kept, which lets the band glide.
    double operator()(double input, double frequency, double width) {
        const double g = std::tan(std::numbers::pi * std::min(frequency, MaxFrequency) / SampleRate);
        const double band = (first + g * (input - second)) / (1 + g * (g + width));
        const double low = second + g * band;
        // Both states are moved on from the values of this sample, so this must follow the
        // computation of `band` and `low`.
        first = 2 * band - first;
        second = 2 * low - second;
        // The band is amplified by 1 / width at its middle, which this factor cancels.
        return band * width;
    }
};

/// Sum of partials that fade one by one. `modulation` moves their phases, which makes the tone metallic.
class Tone final : public SoundSource {
public:
    explicit Tone(const Voice& voice) : voice(voice), modulationFade(FadeOver(voice.decay * voice.metal.z)) {
        for (const Base::Vector3& partial : voice.partials)
            partials.push_back({partial.x, partial.y, FadeOver(voice.decay * partial.z)});
    }

    // A partial above the limit is silent but still fades, so it comes back at the right level if
    // the note slides down.
    double Next(double frequency) override {
        const double phaseOffset = modulation > 0 ? modulation * Sine(voice.metal.x * phase) : 0;
        modulation *= modulationFade;
        double value = 0;
        for (Partial& partial : partials) {
            if (frequency * partial.ratio < MaxFrequency)
                value += partial.level * Sine(partial.ratio * phase + phaseOffset);
            partial.level *= partial.fade;
        }
        // Must not be wrapped to 0..1: a partial with the ratio 2.5 would jump by half a turn and
        // click.
        phase += frequency / SampleRate;
        return value;
    }

private:
    struct Partial {
        double ratio, level, fade; // ratio: of its frequency to that of the note
    };
    const Voice& voice;
    std::vector<Partial> partials;
    // Turns the depth from radians into turns, as Sine() expects. It reads `voice`, which must
    // therefore be declared before it.
    double phase = 0, modulation = voice.metal.y / (2 * std::numbers::pi);
    const double modulationFade;
};

/// Noise around the frequency of the note.
class Wind final : public SoundSource {
public:
    Wind(const Voice& voice, Base::Random& random) : random(random), width(voice.width), fade(FadeOver(voice.decay)) {}

    // The noise that passes grows with the square root of the band's breadth, frequency * width.
    // The gain evens that out: at four times the frequency it is half as large. The width must be
    // above 0.
    double Next(double frequency) override {
        level *= fade;
        // a narrow band lets less of the noise pass
        const double gain = std::sqrt(SampleRate / (std::numbers::pi * frequency * width));
        return level * gain * band(random.Float(-1, 1), frequency, width);
    }

private:
    Base::Random& random;
    Band band;
    const double width, fade;
    double level = 1;
};

/// Plucked string: a loop of samples, which becomes softer and duller in each round.
class String final : public SoundSource {
public:
    // One round lasts one period, so `loss` is the root that leaves a thousandth after `decay`
    // seconds. With a decay of 1 s at 100 Hz it is 0.933, and 0.933 to the power of 100 is about
    // 0.001. `blur` goes from 0.5 for a weak string value to 0.05 for 1, which keeps the tone
    // brighter.
    String(const Voice& voice, double frequency, Base::Random& random)
        : blur(0.5 * (1 - 0.9 * voice.string)), loss(std::pow(0.001, 1 / (std::max(voice.decay, 0.05f) * frequency))) {
        // The blur in Next() delays by about `blur` samples, so the loop is shorter by that. If
        // 100.3 samples remain, 100 are stored and the all-pass filter adds 0.3. Without this,
        // high notes would be out of tune.
        const double period = SampleRate / frequency - blur;
        samples.resize(std::max<std::size_t>(2, static_cast<std::size_t>(period)));
        fraction = period - double(samples.size());
        double mean = 0;
        for (std::size_t i = 0; i < samples.size(); ++i) { // plucked at a sixth of its length, with some noise
            // Both slopes meet at 1 where x is 1/6, and end at 0.
            const double x = double(i) / double(samples.size()), displacement = x < 1.0 / 6 ? 6 * x : 1.2 * (1 - x);
            samples[i] = displacement + voice.string * random.Float(-0.6f, 0.6f);
            mean += samples[i] / double(samples.size());
        }
        // Without its mean the string swings around 0. The blur doesn't weaken a constant offset,
        // so it would linger in the loop.
        for (double& sample : samples) sample = 1.2 * (sample - mean);
    }

    double Next(double) override {
        const double sample = samples[position];
        const double filtered = loss * ((1 - blur) * sample + blur * previousSample);
        // all-pass filter: delays by the fraction of a sample that the length of `samples` lacks
        const double coefficient = (1 - fraction) / (1 + fraction);
        // Needs `output` and `lastFiltered` of the previous sample, so both are replaced only here
        // and below.
        output = coefficient * filtered + lastFiltered - coefficient * output;
        lastFiltered = filtered;
        previousSample = sample;
        samples[position] = output;
        position = (position + 1) % samples.size();
        return sample;
    }

private:
    std::vector<double> samples;
    std::size_t position = 0;
    const double blur, loss;
    double fraction = 0, previousSample = 0, output = 0, lastFiltered = 0;
};

/// Voice that says a syllable. Letters stand for how they sound: "tche" is spoken, "ce" would hiss.
class Throat final : public SoundSource {
public:
    // Notes take the syllables in turn: with "la li lu", number 4 sings "li".
    Throat(const Voice& voice, double length, std::size_t number, Base::Random& random) : random(random) {
        std::istringstream words(voice.says);
        std::vector<std::string> syllables;
        for (std::string word; words >> word;) syllables.push_back(std::move(word));
        double consonantSeconds = 0;
        int vowels = 0;
        for (const char letter : syllables.at(number % syllables.size())) {
            phones.push_back({&ShapeOf(letter), 0});
            consonantSeconds += phones.back().shape->seconds;
            vowels += phones.back().shape->seconds == 0;
        }
        // Vowels share the time that the consonants leave. "tche" in 0.5 s spends 0.17 s on t, c
        // and h, and 0.33 s on e. In a very short note a vowel still gets 0.03 s, even if the
        // syllable then outlasts the note.
        const double vowelSeconds = std::max(0.03, (length - consonantSeconds) / std::max(1, vowels));
        double end = 0;
        for (Phone& phone : phones) {
            end += phone.shape->seconds > 0 ? phone.shape->seconds : vowelSeconds;
            phone.end = end;
        }
        mouth = *phones.front().shape;
        // Starts silent in the first shape, so the sound swells within milliseconds instead of
        // clicking.
        mouth.voiceLevel = mouth.hissLevel = 0;
    }

    // After the last phone has ended, its shape is held for as long as samples are requested.
    double Next(double frequency) override {
        while (phoneIndex + 1 < phones.size() && time > phones[phoneIndex].end) ++phoneIndex;
        time += 1.0 / SampleRate;
        mouth.MoveTo(*phones[phoneIndex].shape);

        phase += frequency / SampleRate;
        const double flow = AirFlow(phase - std::floor(phase));
        const double breath = random.Float(-1, 1);
        // The tone comes from the change of the flow, not the flow itself, so it is strongest
        // where the folds close fast.
        const double pulse = 120 * (flow - std::exchange(previousFlow, flow)) + 0.15 * breath;

        // Shifts all resonances together: 1 at 130 Hz, about 1.15 at 260 Hz.
        const double size = std::pow(frequency / 130, 0.2); // higher voices belong to smaller heads
        constexpr std::array<double, 3> widths{0.14, 0.09, 0.07}, levels{1, -0.7, 0.45};
        double value = -0.25 * head(pulse, size * 3600, 0.08);
        for (std::size_t i = 0; i < 3; ++i)
            value += levels[i] * resonances[i](pulse, size * mouth.formants[i], widths[i]);
        return mouth.voiceLevel * value + 0.7 * mouth.hissLevel * teeth(breath, mouth.hissFrequency, 0.5);
    }

private:
    struct Shape {
        char letter;
        std::array<double, 3> formants;
        double voiceLevel, hissLevel, hissFrequency;
        double seconds; // 0 = a vowel, which gets the remaining time

        // Covers a fixed share of the remaining way per sample, about 63 % in 12 ms. The voice is
        // twice and the hiss four times as fast, so that short consonants stay distinct.
        void MoveTo(const Shape& next) {
            constexpr double rate = 1 / (0.012 * SampleRate);
            for (std::size_t i = 0; i < 3; ++i) formants[i] += rate * (next.formants[i] - formants[i]);
            voiceLevel += 2 * rate * (next.voiceLevel - voiceLevel);
            hissLevel += 4 * rate * (next.hissLevel - hissLevel);
            hissFrequency += 4 * rate * (next.hissFrequency - hissFrequency);
        }
    };
    struct Phone {
        const Shape* shape;
        double end; // seconds since the note began
    };

    /// Returns how much air passes the vocal folds at a moment of their cycle, from 0 to 1. They open slowly, close
    /// fast, and then stay closed.
    static double AirFlow(double cycle) {
        // The flow reaches 1 at 0.42 of the cycle, is back at 0 at 0.58, and stays there for the
        // rest.
        constexpr double opening = 0.42, closing = 0.16; // fractions of the cycle
        if (cycle < opening) return 0.5 - 0.5 * std::cos(std::numbers::pi * cycle / opening);
        if (cycle < opening + closing) return std::cos(std::numbers::pi / 2 * (cycle - opening) / closing);
        return 0;
    }

    // Letters missing from the table throw, capitals included. "_" has neither voice nor hiss and
    // makes a short pause. The returned shape is static, so phones may keep pointers to it.
    static const Shape& ShapeOf(char letter) {
        static constexpr std::array<Shape, 22> shapes{{
            {'a', {730, 1090, 2440}, 1, 0, 3000, 0},          {'e', {530, 1840, 2480}, 1, 0, 3000, 0},
            {'i', {290, 2250, 3000}, 0.9, 0, 3000, 0},        {'o', {500, 880, 2400}, 1, 0, 3000, 0},
            {'u', {320, 780, 2240}, 0.9, 0, 3000, 0},         {'m', {270, 1000, 2200}, 0.4, 0, 3000, 0.075},
            {'n', {270, 1500, 2400}, 0.4, 0, 3000, 0.065},    {'l', {360, 1300, 2600}, 0.55, 0, 3000, 0.06},
            {'r', {430, 1250, 1700}, 0.45, 0.02, 2500, 0.05}, {'v', {300, 1100, 2300}, 0.35, 0.04, 5000, 0.06},
            {'z', {280, 1700, 2600}, 0.3, 0.15, 6500, 0.075}, {'b', {300, 800, 2200}, 0.2, 0.05, 900, 0.05},
            {'d', {300, 1700, 2600}, 0.2, 0.1, 4200, 0.045},  {'g', {300, 1900, 2400}, 0.2, 0.08, 2000, 0.05},
            {'s', {300, 1700, 2600}, 0, 0.3, 6800, 0.09},     {'f', {300, 1100, 2300}, 0, 0.12, 5200, 0.08},
            {'c', {300, 1900, 2500}, 0, 0.3, 3200, 0.08},     {'h', {600, 1300, 2500}, 0.05, 0.12, 1800, 0.06},
            {'t', {300, 1700, 2600}, 0, 0.3, 4500, 0.03},     {'k', {300, 1900, 2400}, 0, 0.25, 2100, 0.035},
            {'p', {300, 800, 2200}, 0, 0.2, 900, 0.03},       {'_', {400, 1300, 2400}, 0, 0, 3000, 0.045},
        }};
        const auto found = std::ranges::find(shapes, letter, &Shape::letter);
        if (found == shapes.end())
            throw std::runtime_error(std::string("the voice has no sound for the letter \"") + letter + '"');
        return *found;
    }

    Base::Random& random;
    std::vector<Phone> phones;
    std::size_t phoneIndex = 0;
    Shape mouth{};
    std::array<Band, 3> resonances;
    Band head, teeth;
    double time = 0, phase = 0, previousFlow = 0;
};

} // namespace

// The order decides if a voice sets several fields: words win over a string, and a string over
// noise.
std::unique_ptr<SoundSource> MakeSource(const Voice& voice, double frequency, double length, std::size_t number,
                                        Base::Random& random) {
    if (!voice.says.empty()) return std::make_unique<Throat>(voice, length, number, random);
    if (voice.string > 0) return std::make_unique<String>(voice, frequency, random);
    if (voice.noise) return std::make_unique<Wind>(voice, random);
    return std::make_unique<Tone>(voice);
}

} // namespace ContentBuild
