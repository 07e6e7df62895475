#include "engine/sound/Sounds.h"

#include "base/BackgroundResult.h"
#include "engine/app/Log.h"
#include "engine/scene/Scenes.h"
#include "engine/sound/SoundClip.h"
#include "engine/sound/SoundSource.h"
#include "engine/time/Clock.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <AL/efx.h>

#include <algorithm>
#include <cmath>
#include <optional>

namespace Engine {

namespace {

constexpr std::size_t MaxVoices = 32;
constexpr float MaxFrequency = 22000; // hertz; a limit as high as this muffles nothing
constexpr float ShortestTime = 1e-4f; // seconds; the least time of a source after its first frame
/// Seconds in which a voice becomes silent before it stops, as a sudden end is heard as a click.
constexpr float FadeTime = 0.06f;
/// The same for music and other long clips, whose sudden end would be noticed.
constexpr float LongFadeTime = 0.4f;

bool IsAtOrBelow(std::string_view path, std::string_view above) {
    return path.starts_with(above) && (path.size() == above.size() || path[above.size()] == '/');
}

} // namespace

std::string_view SoundGroup::Name() const {
    const std::string_view text = path;
    return text.substr(text.rfind('/') + 1);
}

SoundMixerSettings SoundMixerSettings::Usual() {
    constexpr const char* cutoff = "MusicLowpass";
    const std::map<std::string, float> music1{{"Music1", 1}, {"Music2", 0}, {cutoff, MaxFrequency}};
    const std::map<std::string, float> music2{{"Music1", 0}, {"Music2", 1}, {cutoff, MaxFrequency}};
    const auto muffled = [](std::map<std::string, float> values) { // as if the music came from the next room
        for (const char* music : {"Music1", "Music2"}) values[music] *= 0.6f;
        values[cutoff] = 1000;
        return values;
    };
    return {.groups = {{"Master"},
                       {"Master/Effects"},
                       {"Master/FadeAll"},
                       {"Master/FadeBgm"},
                       {"Master/Match3Basic"},
                       {"Master/BGM", 1, "BgmLowpass"},
                       {"Master/BGM/Music1", 1, cutoff},
                       {"Master/BGM/Music2", 1, cutoff}},
            .snapshots = {{"Music1", music1},
                          {"Music2", music2},
                          {"Music1Lowpass", muffled(music1)},
                          {"Music2Lowpass", muffled(music2)}}};
}

/// The sound card, with a voice for each source that is heard. Clips are decoded on other threads, since many sounds
/// start when the game has most to do.
struct Sounds::Device {
    using Samples = std::vector<std::int16_t>;

    struct Voice {
        const SoundSource* source;
        std::shared_ptr<SoundClip> clip;
        std::vector<const SoundSource*> olderSources = {}; // equal ones that share the voice
        ALuint id = 0, filter = 0;
        std::shared_ptr<SoundReader> reader;     // of a streamed clip
        Base::BackgroundResult<Samples> pending; // next piece of a streamed clip; empty at the end
        std::vector<ALuint> pieces;              // its pieces that are queued
        std::size_t firstFrame = 0;              // frame with which the clip starts
        bool isWaiting = false;                  // a short clip is still being decoded
        bool paused = false;
        float silentTime = 0;                           // seconds since the source was paused or stopped
        float fadeTime = FadeTime, lastGain = 0;        // of a stopped voice: its end, and the gain from which it fades
        std::optional<Base::Vector3> lastPosition = {}; // relative to the listener

        bool Plays(const SoundSource& asked) const {
            return source == &asked || std::ranges::find(olderSources, &asked) != olderSources.end();
        }
    };

    /// Decoded short clip. It is kept for a while, since most are soon heard again.
    struct Unpacked {
        std::shared_ptr<SoundClip> clip;
        Base::BackgroundResult<Samples> pending;
        ALuint buffer = 0;
        float unheard = 0; // seconds since it was last heard
    };

    ALCdevice* card = nullptr;
    ALCcontext* context = nullptr;
    std::vector<Voice> voices;
    std::vector<Voice> stopped; // voices that fade out; their sources may no longer exist
    std::vector<Unpacked> unpacked;
    LPALGENFILTERS genFilters = nullptr;
    LPALDELETEFILTERS deleteFilters = nullptr;
    LPALFILTERI filterI = nullptr;
    LPALFILTERF filterF = nullptr;
    LPALCDEVICEPAUSESOFT pause = nullptr;
    LPALCDEVICERESUMESOFT resume = nullptr;

    bool Open() {
        card = alcOpenDevice(nullptr);
        context = card ? alcCreateContext(card, nullptr) : nullptr;
        if (!context || !alcMakeContextCurrent(context)) return false;
        alEnable(AL_SOURCE_DISTANCE_MODEL);
        if (alcIsExtensionPresent(card, "ALC_EXT_EFX")) {
            genFilters = reinterpret_cast<LPALGENFILTERS>(alGetProcAddress("alGenFilters"));
            deleteFilters = reinterpret_cast<LPALDELETEFILTERS>(alGetProcAddress("alDeleteFilters"));
            filterI = reinterpret_cast<LPALFILTERI>(alGetProcAddress("alFilteri"));
            filterF = reinterpret_cast<LPALFILTERF>(alGetProcAddress("alFilterf"));
        }
        if (alcIsExtensionPresent(card, "ALC_SOFT_pause_device")) {
            pause = reinterpret_cast<LPALCDEVICEPAUSESOFT>(alcGetProcAddress(card, "alcDevicePauseSOFT"));
            resume = reinterpret_cast<LPALCDEVICERESUMESOFT>(alcGetProcAddress(card, "alcDeviceResumeSOFT"));
        }
        return true;
    }

    ~Device() {
        while (!voices.empty()) FadeOut(voices.size() - 1);
        std::ranges::for_each(stopped, [this](Voice& voice) { Delete(voice); });
        for (const Unpacked& clip : unpacked)
            if (clip.buffer) alDeleteBuffers(1, &clip.buffer);
        alcMakeContextCurrent(nullptr);
        if (context) alcDestroyContext(context);
        if (card) alcCloseDevice(card);
    }

    /// Returns null if the source has no voice.
    const Voice* FindVoice(const SoundSource& source) const {
        const auto found = std::ranges::find_if(voices, [&](const Voice& voice) { return voice.Plays(source); });
        return found == voices.end() ? nullptr : &*found;
    }

    /// True while the clip of a source is being decoded.
    bool IsWaiting(const SoundSource& source) const {
        const Voice* const voice = FindVoice(source);
        return voice && voice->isWaiting;
    }

    /// Equal sounds that begin in the same frame would add up to a much louder one, so they share a voice, which ends
    /// with the last of them. Returns false if there is no such voice.
    bool ShareVoice(const SoundSource& source) {
        if (source.loop || source.spatial > 0 || source.Time() > 0) return false;
        const auto equal = std::ranges::find_if(voices, [&](const Voice& voice) {
            const SoundSource& other = *voice.source;
            const bool isBeginning = voice.isWaiting || other.Time() <= 0;
            return isBeginning && other.IsPlaying() && !other.loop && voice.clip == source.clip &&
                   other.group == source.group && other.muted == source.muted && other.pitch == source.pitch &&
                   other.volume == source.volume && other.pan == source.pan;
        });
        if (equal == voices.end()) return false;
        equal->olderSources.push_back(std::exchange(equal->source, &source));
        return true;
    }

    void Begin(const SoundSource& source, float gain) {
        if (ShareVoice(source)) return;
        if (voices.size() >= MaxVoices) {
            const auto priority = [](const Voice& voice) { return voice.source->priority; };
            // The newest of the least important voices.
            const auto leastImportant = std::ranges::max_element(voices.rbegin(), voices.rend(), {}, priority);
            if (priority(*leastImportant) < source.priority) return;
            FadeOut(static_cast<std::size_t>(voices.rend() - leastImportant) - 1);
        }
        Voice voice{.source = &source, .clip = source.clip};
        alGenSources(1, &voice.id);
        if (genFilters) {
            genFilters(1, &voice.filter);
            filterI(voice.filter, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
        }
        voice.firstFrame = static_cast<std::size_t>(source.Time() * static_cast<float>(voice.clip->Rate()));
        alSourcef(voice.id, AL_GAIN, gain);
        if (voice.clip->IsStreamed()) {
            voice.reader = std::make_shared<SoundReader>(*voice.clip);
            if (voice.firstFrame > 0) voice.reader->GoTo(voice.firstFrame);
            ReadNext(voice);
        } else {
            voice.isWaiting = true;
            Unpack(voice.clip);
            BeginUnpacked(voice);
        }
        voices.push_back(std::move(voice));
    }

    static ALuint MakeBuffer(const SoundClip& clip, const std::vector<std::int16_t>& samples) {
        ALuint buffer = 0;
        alGenBuffers(1, &buffer);
        alBufferData(buffer, clip.Channels() == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, samples.data(),
                     static_cast<ALsizei>(samples.size() * sizeof samples[0]), clip.Rate());
        return buffer;
    }

    void Unpack(const std::shared_ptr<SoundClip>& clip) {
        if (std::ranges::find(unpacked, clip, &Unpacked::clip) != unpacked.end()) return;
        unpacked.push_back({clip, Base::BackgroundResult<Samples>([clip] { return clip->Read(0, clip->Frames()); })});
    }

    /// Returns 0 while the clip is being decoded.
    ALuint BufferOf(const std::shared_ptr<SoundClip>& clip) {
        const auto known = std::ranges::find(unpacked, clip, &Unpacked::clip);
        if (known->pending.IsReady()) known->buffer = MakeBuffer(*clip, std::exchange(known->pending, {}).Get());
        return known->buffer;
    }

    void BeginUnpacked(Voice& voice) {
        const ALuint buffer = BufferOf(voice.clip);
        if (!buffer) return;
        voice.isWaiting = false;
        alSourcei(voice.id, AL_BUFFER, static_cast<ALint>(buffer));
        alSourcei(voice.id, AL_SAMPLE_OFFSET, static_cast<ALint>(voice.firstFrame));
        alSourcei(voice.id, AL_LOOPING, voice.source->loop);
        if (!voice.paused) alSourcePlay(voice.id);
    }

    void ForgetUnheard(float seconds) {
        constexpr float keptSeconds = 30;
        std::erase_if(unpacked, [&](Unpacked& clip) {
            clip.unheard += seconds;
            if (std::ranges::find(voices, clip.clip, &Voice::clip) != voices.end()) clip.unheard = 0;
            if (clip.unheard < keptSeconds) return false;
            if (clip.buffer) alDeleteBuffers(1, &clip.buffer);
            return true;
        });
    }

    std::size_t Memory() const {
        std::size_t bytes = 0;
        const auto add = [&](ALuint buffer) {
            ALint size = 0;
            alGetBufferi(buffer, AL_SIZE, &size);
            bytes += static_cast<std::size_t>(size);
        };
        for (const Unpacked& clip : unpacked)
            if (clip.buffer) add(clip.buffer);
        for (const Voice& voice : voices) std::ranges::for_each(voice.pieces, add);
        return bytes;
    }

    static void ReadNext(Voice& voice) {
        voice.pending = Base::BackgroundResult<Samples>([reader = voice.reader, clip = voice.clip] {
            return reader->Read(static_cast<std::size_t>(clip->Rate()) / 4);
        });
    }

    /// Queues the next piece of a streamed clip.
    static void QueueNext(Voice& voice) {
        constexpr std::size_t maxQueued = 4;
        if (voice.pieces.size() >= maxQueued || !voice.pending.IsReady()) return;
        if (const Samples& samples = voice.pending.Get(); !samples.empty()) {
            voice.pieces.push_back(MakeBuffer(*voice.clip, samples));
            alSourceQueueBuffers(voice.id, 1, &voice.pieces.back());
        } else if (voice.source->loop) {
            voice.reader->GoTo(0);
        } else {
            return; // `loop` may still be set
        }
        ReadNext(voice);
    }

    /// Lets a voice fade out. Refresh() deletes it when it is silent.
    void FadeOut(std::size_t index) {
        Voice& voice = voices[index];
        // A long clip that has only just begun must not be heard.
        if (voice.clip->IsStreamed()) voice.fadeTime = std::clamp(voice.source->Time(), FadeTime, LongFadeTime);
        alGetSourcef(voice.id, AL_GAIN, &voice.lastGain);
        voice.silentTime = 0;
        SetFadingGain(voice);
        stopped.push_back(std::move(voice));
        voices.erase(voices.begin() + static_cast<std::ptrdiff_t>(index));
    }

    /// Sets the gain of a stopped voice, which is 0 for the last FadeTime before it is deleted.
    static void SetFadingGain(const Voice& voice) {
        const float seconds = voice.fadeTime - FadeTime;
        const float remaining = voice.silentTime < seconds ? 1 - voice.silentTime / seconds : 0;
        alSourcef(voice.id, AL_GAIN, voice.lastGain * remaining);
    }

    void Delete(Voice& voice) {
        alSourceStop(voice.id);
        alDeleteSources(1, &voice.id);
        alDeleteBuffers(static_cast<ALsizei>(voice.pieces.size()), voice.pieces.data());
        if (voice.filter) deleteFilters(1, &voice.filter);
    }

    void End(const SoundSource& source) {
        for (std::size_t i = voices.size(); i-- > 0;) {
            Voice& voice = voices[i];
            std::erase(voice.olderSources, &source);
            if (voice.source != &source) continue;
            if (voice.olderSources.empty()) {
                FadeOut(i);
            } else {
                voice.source = voice.olderSources.back();
                voice.olderSources.pop_back();
            }
        }
    }

    /// Gives free voices to loops that had to leave theirs to more important sounds. The most important loops come
    /// first.
    void ResumeLoops(const std::vector<SoundSource*>& playing, const Sounds& sounds) {
        while (voices.size() < MaxVoices) {
            const SoundSource* next = nullptr;
            for (const SoundSource* source : playing)
                if (source->loop && source->IsPlaying() && (!next || source->priority < next->priority) &&
                    !FindVoice(*source))
                    next = source;
            if (!next) return;
            Begin(*next, sounds.GainOf(*next));
        }
    }

    void Refresh(const Sounds& sounds, Base::Vector3 listener, float seconds) {
        for (Voice& voice : voices) {
            const SoundSource& source = *voice.source;
            if (voice.isWaiting) BeginUnpacked(voice);
            if (voice.clip->IsStreamed()) {
                ALint processed = 0;
                alGetSourcei(voice.id, AL_BUFFERS_PROCESSED, &processed);
                if (processed > 0) {
                    alSourceUnqueueBuffers(voice.id, processed, voice.pieces.data());
                    alDeleteBuffers(processed, voice.pieces.data());
                    voice.pieces.erase(voice.pieces.begin(), voice.pieces.begin() + processed);
                }
                QueueNext(voice);
                ALint state = 0;
                alGetSourcei(voice.id, AL_SOURCE_STATE, &state);
                // The voice has not begun, or has run out of pieces.
                const bool isSilent = state == AL_INITIAL || state == AL_STOPPED;
                if (isSilent && !voice.pieces.empty()) {
                    alSourcePlay(voice.id);
                    voice.paused = false; // if the source was paused before it began, the voice is paused again below
                }
            } else {
                alSourcei(voice.id, AL_LOOPING, source.loop);
            }
            alSourcef(voice.id, AL_GAIN, source.IsPlaying() ? sounds.GainOf(source) : 0);
            alSourcef(voice.id, AL_PITCH, std::max(0.01f, source.pitch));
            alSourcei(voice.id, AL_SOURCE_RELATIVE, AL_TRUE);
            alSourcef(voice.id, AL_REFERENCE_DISTANCE, source.nearest);
            alSourcef(voice.id, AL_MAX_DISTANCE, source.farthest);
            const Base::Vector3 panned{source.pan, 0, -std::sqrt(std::max(0.0f, 1 - source.pan * source.pan))};
            const Base::Vector3 position =
                source.spatial > 0 ? Base::Mix(panned, source.Object().Position() - listener, source.spatial)
                                   : panned * source.nearest;
            alSource3f(voice.id, AL_POSITION, position.x, position.y, position.z);
            const Base::Vector3 velocity =
                (position - voice.lastPosition.value_or(position)) * (source.doppler * source.spatial / seconds);
            voice.lastPosition = position;
            alSource3f(voice.id, AL_VELOCITY, velocity.x, velocity.y, velocity.z);
            alSourcef(voice.id, AL_SOURCE_RADIUS,
                      position.Length() * std::sin(source.spread / 4 * Base::DegreesToRadians));
            alSourcei(voice.id, AL_DISTANCE_MODEL,
                      source.rolloff == SoundRolloff::Linear ? AL_LINEAR_DISTANCE_CLAMPED
                                                             : AL_INVERSE_DISTANCE_CLAMPED);
            if (voice.filter) {
                const float highGain = std::clamp(sounds.LowpassOf(source) / MaxFrequency, 0.0f, 1.0f);
                filterF(voice.filter, AL_LOWPASS_GAINHF, highGain);
                alSourcei(voice.id, AL_DIRECT_FILTER, static_cast<ALint>(voice.filter));
            }
            voice.silentTime = source.IsPlaying() ? 0 : voice.silentTime + seconds;
            const bool paused = voice.silentTime >= FadeTime;
            if (paused != voice.paused && !voice.isWaiting) {
                if (paused)
                    alSourcePause(voice.id);
                else
                    alSourcePlay(voice.id);
            }
            voice.paused = paused;
        }
        std::erase_if(stopped, [&](Voice& voice) {
            voice.silentTime += std::min(seconds, FadeTime / 2); // also fades if a frame takes long
            SetFadingGain(voice);
            if (voice.silentTime < voice.fadeTime) return false;
            Delete(voice);
            return true;
        });
        ForgetUnheard(seconds);
    }
};

Sounds::Sounds(const Clock& clock, bool audible) : clock(clock) {
    SetMixer(SoundMixerSettings::Usual());
    if (!audible) return;
    device = std::make_unique<Device>();
    if (device->Open()) return;
    Log::Warning("There is no sound device; the game plays silently");
    device.reset();
}

Sounds::~Sounds() = default;

void Sounds::SetMixer(SoundMixerSettings settings) {
    mixer = std::move(settings);
    values.clear();
    moves.clear();
    for (const SoundGroup& group : mixer.groups) {
        values[std::string(group.Name())] = group.volume;
        if (!group.lowpass.empty()) values[group.lowpass] = MaxFrequency;
    }
}

template <class Visit>
void Sounds::ForEachGroupAbove(std::string_view name, Visit&& visit) const {
    for (const SoundGroup& innermost : mixer.groups) {
        if (innermost.path != name && innermost.Name() != name) continue;
        for (const SoundGroup& group : mixer.groups)
            if (IsAtOrBelow(innermost.path, group.path)) visit(group);
        return;
    }
}

void Sounds::SetValue(const std::string& name, float value) {
    moves.erase(name);
    values[name] = value;
}

float Sounds::Value(std::string_view name) const {
    const auto found = values.find(name);
    return found == values.end() ? 0 : found->second;
}

void Sounds::FadeToSnapshot(std::string_view name, float seconds) {
    for (const SoundSnapshot& snapshot : mixer.snapshots)
        if (snapshot.name == name)
            for (auto& [key, value] : snapshot.values) moves[key] = {Value(key), value, clock.UnscaledNow(), seconds};
}

float Sounds::GainOf(const SoundSource& source) const {
    float gain = source.muted ? 0 : source.volume * volume;
    ForEachGroupAbove(source.group, [&](const SoundGroup& group) { gain *= Value(group.Name()); });
    return std::clamp(gain, 0.0f, 1.0f);
}

float Sounds::LowpassOf(const SoundSource& source) const {
    float lowest = MaxFrequency;
    ForEachGroupAbove(source.group, [&](const SoundGroup& group) {
        if (!group.lowpass.empty()) lowest = std::min(lowest, Value(group.lowpass));
    });
    return lowest;
}

void Sounds::SetPaused(bool value) {
    // The time in the background does not count for the sources.
    for (SoundSource* source : playing) source->timeSetAt = clock.RealSinceStart();
    if (!device) return;
    if (device->pause && device->resume) return (value ? device->pause : device->resume)(device->card);
    alListenerf(AL_GAIN, value ? 0.0f : 1.0f);
}

std::size_t Sounds::Memory() const { return device ? device->Memory() : 0; }

void Sounds::Add(SoundSource& source) {
    source.timeSetAt = clock.RealSinceStart();
    playing.push_back(&source);
    if (device) device->Begin(source, GainOf(source));
}

void Sounds::Remove(SoundSource& source) {
    std::erase(playing, &source);
    if (device) device->End(source);
}

void Sounds::Run() {
    std::erase_if(moves, [&](auto& entry) {
        const Move& move = entry.second;
        const double progress = move.seconds > 0 ? (clock.UnscaledNow() - move.start) / move.seconds : 1;
        values[entry.first] = progress >= 1 ? move.to : Base::Mix(move.from, move.to, static_cast<float>(progress));
        return progress >= 1;
    });

    // The time of a source is measured by the real clock, not by the device, so that it is the same without one. A
    // source that started late in a long frame has been heard for only a part of that.
    const double now = clock.RealSinceStart();
    for (std::size_t i = playing.size(); i-- > 0;) {
        SoundSource& source = *playing[i];
        const float passed = std::max(static_cast<float>(now - std::exchange(source.timeSetAt, now)), ShortestTime);
        if (!source.isPlaying) continue;
        if (device && device->IsWaiting(source)) { // not heard yet
            source.time = std::max(source.time, ShortestTime);
            continue;
        }
        const float length = source.clip->Length();
        const bool isFirst = source.time <= 0;
        source.time += passed * source.pitch;
        if (source.time < length) continue;
        if (isFirst)
            source.time = length;
        else if (source.loop)
            source.time = std::fmod(source.time, length);
        else
            source.Stop();
    }
    if (!device) return;
    device->ResumeLoops(playing, *this);
    device->Refresh(*this, listener, std::max(clock.UnscaledDelta(), 1e-4f));
}

} // namespace Engine
