#include "engine/audio/audio_output.h"

#include <SDL.h>
#include <SDL_mixer.h>
#include <fmt/format.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <csignal>
#include <cstdlib>
#include <map>
#include <memory>
#include <vector>

#include "engine/assets/asset_type.h"
#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "engine/streams/worker.h"

namespace engine {
namespace {

constexpr int Rate = 44100;
constexpr int BytesPerFrame = 4;  // two channels of 16 bits
constexpr int Channels = 32;
constexpr int PitchSteps = 50;  // speeds are rounded to steps of 2 %

bool isOpen = false;   // some device, perhaps a silent one
bool isHeard = false;  // a real one

void Limit(void*, Uint8* stream, int size);

// Closing waits for the device, which may be suspended, as while another user is at the machine.
void CloseAtExit(int status, void*) {
  static volatile std::sig_atomic_t exitStatus;
  exitStatus = status;
  WorkerJob::WaitAsAtExit();
  std::signal(SIGALRM, [](int) { std::_Exit(exitStatus); });
  alarm(2);
  if (isOpen) Mix_CloseAudio();
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
  alarm(0);
}

bool OpenDevice() {
  [[maybe_unused]] static const int isRegistered = on_exit(&CloseAtExit, nullptr);
  if (Mix_OpenAudio(Rate, AUDIO_S16SYS, 2, 1024) != 0) return false;
  Mix_SetPostMix(&Limit, nullptr);
  return true;
}

using Bytes = std::vector<Uint8>;

struct Format {
  SDL_AudioFormat sample = AUDIO_S16SYS;
  Uint8 channels = 2;
  int rate = Rate;
};

// In the format that the mixer needs.
Bytes Converted(const Bytes& from, const Format& format) {
  auto* stream = SDL_NewAudioStream(format.sample, format.channels, format.rate, AUDIO_S16SYS, 2, Rate);
  if (!stream) return {};
  SDL_AudioStreamPut(stream, from.data(), static_cast<int>(from.size()));
  SDL_AudioStreamFlush(stream);
  Bytes to(static_cast<std::size_t>(SDL_AudioStreamAvailable(stream)));
  to.resize(static_cast<std::size_t>(Max(0, SDL_AudioStreamGet(stream, to.data(), static_cast<int>(to.size())))));
  SDL_FreeAudioStream(stream);
  return to;
}

// What each channel plays; the mixer reads from `bytes` until the channel is halted.
struct Playing {
  std::uint64_t sound = 0;
  std::shared_ptr<const Bytes> bytes;
  std::unique_ptr<Mix_Chunk, void (*)(Mix_Chunk*)> chunk{nullptr, Mix_FreeChunk};
  const void* clip = nullptr;
  bool isLooping = false;
  double start = 0;
  float volume = 0;
};
Playing playing[Channels];

// The current and target volume of each channel. Volumes change over 10 ms, also to silence: an abrupt cut clicks.
struct Gain {
  std::atomic<float> wanted = 0, now = 0;
};
Gain gains[Channels];

// Sounds are mixed at half volume, which leaves headroom for many, and restored afterwards.
constexpr float Room = 2;

void Glide(int channel, void* stream, int size, void*) {
  constexpr float Step = 100.f / Rate;
  const float wanted = gains[channel].wanted;
  float now = gains[channel].now;
  auto* sample = static_cast<Sint16*>(stream);
  for (const auto* const end = sample + size / 2; sample < end; sample += 2) {
    now = MoveTowards(now, wanted, Step);
    sample[0] = static_cast<Sint16>(static_cast<float>(sample[0]) * now / Room);
    sample[1] = static_cast<Sint16>(static_cast<float>(sample[1]) * now / Room);
  }
  gains[channel].now = now;
}

// A limiter: loud peaks, such as a blast during a fall, briefly lower the volume, because clipping rattles.
void Limit(void*, Uint8* stream, int size) {
  constexpr float MaxLevel = 31000, Recovery = 5.f / Rate;
  static float gain = 1;
  auto* sample = reinterpret_cast<Sint16*>(stream);
  for (const auto* const end = sample + size / 2; sample < end; sample += 2) {
    const float left = Room * sample[0], right = Room * sample[1];
    gain = Min(MoveTowards(gain, 1, Recovery), MaxLevel / std::max({std::abs(left), std::abs(right), MaxLevel}));
    sample[0] = static_cast<Sint16>(left * gain);
    sample[1] = static_cast<Sint16>(right * gain);
  }
}

// Of identical loops, and of identical sounds that start together, only the loudest is heard: ten lifts sound like one.
bool IsDrowned(const Playing& one) {
  constexpr double Together = 0.05;
  return std::ranges::any_of(playing, [&](const Playing& other) {
    return other.sound != 0 && other.clip == one.clip && other.isLooping == one.isLooping &&
           (one.isLooping || std::abs(other.start - one.start) < Together) &&
           (other.volume > one.volume || (other.volume == one.volume && other.sound < one.sound));
  });
}
std::uint64_t lastSound = 0;

// A free channel, or that of the softest sound if the new one is louder; otherwise -1.
int ChannelFor(float volume) {
  int softest = 0;
  for (int i = 0; i < Channels; ++i) {
    if (!Mix_Playing(i)) return i;
    if (gains[i].wanted < gains[softest].wanted) softest = i;
  }
  if (gains[softest].wanted >= volume) return -1;
  Mix_HaltChannel(softest);
  return softest;
}

// The sound's channel, or -1 if another sound has taken it.
int ChannelOf(std::uint64_t sound) {
  const auto found = std::ranges::find(playing, sound, &Playing::sound);
  return sound == 0 || found == std::end(playing) ? -1 : static_cast<int>(found - playing);
}

REGISTER_ASSET_FILE(AudioClip, ".wav .ogg", [](const std::string& file) { return std::make_shared<AudioClip>(file); });

}  // namespace

// Files are converted when first played: converting all music took half of the startup time and most of the memory.
struct AudioClip::Samples : std::enable_shared_from_this<Samples> {
  Samples(Bytes samples, const Format& f) : file(std::move(samples)), format(f) {}

  // Null while it is being converted.
  std::shared_ptr<const Bytes> At(float speed) {
    const int step = Max(RoundToInt(speed * PitchSteps), 1);
    const auto [found, isNew] = atSpeeds.try_emplace(step);
    if (isNew) Convert(step);
    return found->second;
  }

  void Convert(int step) {
    Format played = format;
    played.rate = format.rate * step / PitchSteps;
    struct Conversion final : WorkerJob {
      void Work() override { result = std::make_shared<const Bytes>(Converted(samples->file, format)); }
      void Deliver() override { samples->atSpeeds[step] = std::move(result); }
      std::shared_ptr<Samples> samples;
      Format format;
      int step;
      std::shared_ptr<const Bytes> result;
    };
    auto conversion = std::make_unique<Conversion>();
    conversion->samples = shared_from_this();
    conversion->format = played;
    conversion->step = step;
    constexpr std::size_t Short = Rate;  // half a second of mono
    if (file.size() > Short) return WorkerJob::Start(std::move(conversion), AtExit::Drop);
    conversion->Work();
    conversion->Deliver();
  }

  const Bytes file;
  const Format format;
  std::map<int, std::shared_ptr<const Bytes>> atSpeeds;  // in steps
};

AudioClip::AudioClip(std::string name, float seconds) : _name(std::move(name)), _length(seconds) {}

AudioClip::AudioClip(const std::filesystem::path& file) : _name(file.stem().string()) {
  SDL_AudioSpec wav;
  Uint8* samples = nullptr;
  Uint32 size = 0;
  if (SDL_LoadWAV(file.c_str(), &wav, &samples, &size)) {
    const std::unique_ptr<Uint8, void (*)(Uint8*)> freed(samples, SDL_FreeWAV);
    _samples = std::make_shared<Samples>(Bytes(samples, samples + size), Format{wav.format, wav.channels, wav.freq});
    _length =
        static_cast<float>(size) / static_cast<float>(SDL_AUDIO_BITSIZE(wav.format) / 8 * wav.channels * wav.freq);
    return;
  }
  AudioOutput::PrepareDecoder();
  auto* source = SDL_RWFromFile(file.c_str(), "rb");
  if (!source) throw IoError(fmt::format("cannot read \"{}\"", file.string()));
  const std::unique_ptr<Mix_Chunk, void (*)(Mix_Chunk*)> chunk(Mix_LoadWAV_RW(source, 0), Mix_FreeChunk);
  SDL_RWclose(source);  // the mixer leaves it open if the file is not a sound
  if (!chunk) throw IoError(fmt::format("\"{}\" is not a readable sound: {}", file.string(), Mix_GetError()));
  _samples = std::make_shared<Samples>(Bytes(chunk->abuf, chunk->abuf + chunk->alen), Format());
  _length = static_cast<float>(chunk->alen) / (Rate * BytesPerFrame);
}

AudioClip::~AudioClip() = default;

void AudioOutput::Open() {
  if (isOpen) Mix_CloseAudio();
  for (Playing& last : playing) last = {};
  isOpen = isHeard = OpenDevice();
  if (!isHeard) {
    Log::Warning("no sound: {}", Mix_GetError());
    PrepareDecoder();
  }
  Mix_AllocateChannels(Channels);
}

void AudioOutput::PrepareDecoder() {
  if (isOpen) return;
  // The variable holds for the whole process, so Open would find it too: restore its old value.
  const char* before = SDL_getenv("SDL_AUDIODRIVER");
  const std::string kept = before ? before : "";
  SDL_setenv("SDL_AUDIODRIVER", "dummy", 1);
  while (SDL_WasInit(SDL_INIT_AUDIO)) SDL_QuitSubSystem(SDL_INIT_AUDIO);  // may be left over from a failed Open
  isOpen = OpenDevice();
  SDL_setenv("SDL_AUDIODRIVER", kept.c_str(), 1);
  if (!isOpen) throw IoError(fmt::format("sounds cannot be decoded: {}", Mix_GetError()));
}

bool AudioOutput::IsReady(const AudioClip& clip, float pitch) {
  return !isHeard || !clip._samples || clip._samples->At(pitch);
}

std::uint64_t AudioOutput::Start(const AudioClip& clip, float time, float pitch, bool isLooping, float volume) {
  if (!isHeard || !clip._samples) return 0;
  auto bytes = clip._samples->At(pitch);
  if (!bytes || bytes->empty()) return 0;
  auto offset = static_cast<std::size_t>(Max(0.f, time / pitch) * Rate) * BytesPerFrame;
  if (offset >= bytes->size() && !isLooping) return 0;
  offset %= bytes->size();
  if (isLooping && offset > 0) {  // the mixer loops the whole buffer: make it begin here
    auto turned = std::make_shared<Bytes>(*bytes);
    std::rotate(turned->begin(), turned->begin() + static_cast<std::ptrdiff_t>(offset), turned->end());
    bytes = std::move(turned);
    offset = 0;
  }

  auto* start = const_cast<Uint8*>(bytes->data() + offset);  // the mixer only reads
  const auto size = static_cast<Uint32>(bytes->size() - offset);
  Playing next{++lastSound,         bytes,     {Mix_QuickLoad_RAW(start, size), Mix_FreeChunk},
               clip._samples.get(), isLooping, Clock::RealTime(),
               Clamp01(volume)};
  const float wanted = IsDrowned(next) ? 0 : next.volume;
  const int channel = ChannelFor(wanted);
  if (channel < 0) return 0;
  playing[channel] = std::move(next);
  gains[channel].wanted = wanted;
  gains[channel].now = time > 0 ? 0 : wanted;
  Mix_RegisterEffect(channel, &Glide, nullptr, nullptr);  // removed when the channel stops
  return Mix_PlayChannel(channel, playing[channel].chunk.get(), isLooping ? -1 : 0) < 0 ? 0 : lastSound;
}

bool AudioOutput::SetVolume(std::uint64_t sound, float volume) {
  const int channel = ChannelOf(sound);
  if (channel < 0) return false;
  playing[channel].volume = Clamp01(volume);
  gains[channel].wanted = IsDrowned(playing[channel]) ? 0 : playing[channel].volume;
  return true;
}

void AudioOutput::Stop(std::uint64_t sound) {
  const int channel = ChannelOf(sound);
  if (channel < 0) return;
  playing[channel].sound = 0;
  gains[channel].wanted = 0;
  Mix_ExpireChannel(channel, 100);  // after fading to silence
}

void AudioOutput::SetMuted(bool isMuted) {
  static bool wasMuted = false;
  Mix_MasterVolume(isMuted ? 0 : MIX_MAX_VOLUME);
  if (isMuted) {
    Mix_Pause(-1);  // including sounds started since
  } else if (wasMuted) {
    Mix_Resume(-1);
  }
  wasMuted = isMuted;
}

}  // namespace engine
