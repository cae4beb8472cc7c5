/*
 * Checks sources, the output and the mixer in two ways. Tests of sources and the mixer move time
 * by hand with stage.Step, while tests of what is heard let SDL write to a file through Recorder,
 * wait for real output and read it back as pairs of 16-bit samples. Their clips come from WavFile
 * and hold constant samples, so a level in the recording tells which part of a sound was playing.
 * SDL's audio state belongs to the whole process, so Recorder shuts it down before and after.
 */
#include <SDL.h>
#include <gmock/gmock.h>

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <memory>
#include <thread>
#include <vector>

#include "engine/audio/audio_output.h"
#include "engine/audio/audio_source.h"
#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/objects/stage.h"
#include "engine/streams/worker.h"

namespace engine {
namespace {

class Audio : public testing::Test {
 protected:
  Stage stage;
  AudioClip clip{"bell", 2};
  AudioSource& source = GameObject::Create("bell").Add<AudioSource>();
};

TEST_F(Audio, PlaysForTheLengthOfItsClipEvenInAPause) {
  source.SetClip(clip);
  source.Play();
  // Stops game time only. Sources advance by the real delta, so the clip of 2 s still plays at 1.9
  // s and is over at 2.1 s.
  Clock::SetTimeScale(0);
  stage.Step(1.9f);
  EXPECT_TRUE(source.IsPlaying());
  stage.Step(0.2f);
  EXPECT_FALSE(source.IsPlaying());
}

TEST_F(Audio, ResumesAfterAPauseAndRestartsAfterAStop) {
  source.SetClip(clip);
  source.Play();
  stage.Step(1);
  source.Pause();
  // These 5 s must not count: 1 s before the pause and 0.5 s after it make 1.5 s.
  stage.Step(5);
  source.Play();
  stage.Step(0.5f);
  EXPECT_FLOAT_EQ(source.Time(), 1.5f);
  source.Stop();
  source.Play();
  EXPECT_EQ(source.Time(), 0);
}

TEST_F(Audio, DelaysAndOneShotsCountAsPlaying) {
  source.SetClip(clip);
  source.PlayDelayed(1);
  stage.Step(0.9f);
  EXPECT_EQ(source.Time(), 0);
  stage.Step(0.6f);
  EXPECT_FLOAT_EQ(source.Time(), 0.5f);
  source.Stop();
  source.PlayOneShot(clip);
  stage.Step(1);
  EXPECT_TRUE(source.IsPlaying());
  stage.Step(1.1f);
  EXPECT_FALSE(source.IsPlaying());
}

// A file with one constant sample, or a different one from the middle on. Deleted after the test.
class WavFile {
 public:
  explicit WavFile(std::uint32_t halfSeconds, std::int16_t sample = 0, std::uint32_t rate = 8000)
      : WavFile(halfSeconds, sample, sample, rate) {}
  WavFile(std::uint32_t halfSeconds, std::int16_t first, std::int16_t second, std::uint32_t rate) {
    // A sample has 2 bytes, so half a second takes as many bytes as the rate says: 8000 bytes are
    // 4000 samples, or 0.5 s at 8000 per second.
    const std::uint32_t bytes = rate * halfSeconds;  // of 16 bits
    std::ofstream out(path, std::ios::binary);
    // Writes the lowest bytes as they lie in memory. WAV wants the low byte first, so this relies
    // on a little-endian machine.
    const auto number = [&](std::uint32_t value, int size) { out.write(reinterpret_cast<const char*>(&value), size); };
    out << "RIFF";
    // The RIFF size leaves out its own 8 bytes of header: 4 for "WAVE", 24 for the format chunk
    // and 8 for the data header make 36.
    number(36 + bytes, 4);
    out << "WAVEfmt ";
    number(16, 4), number(1, 2), number(1, 2), number(rate, 4), number(rate * 2, 4), number(2, 2), number(16, 2);
    out << "data";
    number(bytes, 4);
    for (std::uint32_t i = 0; i < bytes / 2; ++i) {
      out.write(reinterpret_cast<const char*>(i < bytes / 4 ? &first : &second), 2);
    }
  }

  // Must stay above path, which is initialized from it.
  const TemporaryFolder folder;
  const std::filesystem::path path = folder.Path() + "/sound.wav";
};

TEST_F(Audio, ReadsTheLengthOfARealFileWithoutADevice) {
  const WavFile file(1);
  EXPECT_NEAR(AudioClip(file.path).Length(), 0.5f, 0.01f);
  std::ofstream(file.path) << "no sound";
  EXPECT_THROW(AudioClip{file.path}, IoError);
}

TEST_F(Audio, MusicStartsOnceConvertedAndShortSoundsAtOnce) {
  // SDL reads the variable when its audio starts. The dummy driver accepts sound without any
  // hardware, and the variable is removed again so that later tests do not inherit it.
  setenv("SDL_AUDIODRIVER", "dummy", 1);
  AudioOutput::Open();
  unsetenv("SDL_AUDIODRIVER");
  // The files go at the end of this statement, so the clips must manage without them from here on.
  // The music lasts 10 s, which makes it long enough to be converted by a worker.
  AudioClip sound(WavFile(1).path), music(WavFile(20).path);
  EXPECT_NE(AudioOutput::Start(sound, 0, 1, false, 1), 0u);
  source.SetClip(music);
  source.Play();
  stage.Step(0.1f);
  EXPECT_EQ(source.Time(), 0) << "the beginning would be missing";
  WorkerJob::WaitForAll();
  stage.Step(0.1f);
  EXPECT_FLOAT_EQ(source.Time(), 0.1f);
  EXPECT_NE(AudioOutput::Start(music, 9, 1, false, 1), 0u);
}

// A sound device that records its output.
class Recorder {
 public:
  Recorder() {
    // SDL chooses its driver when audio is initialized, so one left by an earlier test would
    // ignore the variables below.
    ForgetDriver();
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", path.c_str(), 1);
    AudioOutput::Open();
    unsetenv("SDL_AUDIODRIVER");
  }
  ~Recorder() { ForgetDriver(); }
  void Listen() const {
    // Waits for 3000 more pairs of 4 bytes. The device writes on its own thread in real time, so
    // the size of the file is the only sign of progress.
    const auto end = std::filesystem::file_size(path) + 12000;
    while (std::filesystem::file_size(path) < end) std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }

  const TemporaryFolder folder;
  const std::filesystem::path path = folder.Path() + "/output.raw";

 private:
  // SDL counts how often a subsystem was initialized and shuts it down at the last quit, hence the
  // loop.
  static void ForgetDriver() {
    while (SDL_WasInit(SDL_INIT_AUDIO)) SDL_QuitSubSystem(SDL_INIT_AUDIO);
  }
};

TEST_F(Audio, EqualSoundsAreAsLoudAsOneUntilTheLastEnds) {
  const Recorder recorder;
  constexpr std::int16_t Level = 8000;
  const AudioClip hum(WavFile(1, Level, 44100).path);
  const auto first = AudioOutput::Start(hum, 0, 1, true, 1), second = AudioOutput::Start(hum, 0, 1, true, 1);
  for (const auto sound : {first, second}) {
    recorder.Listen();
    AudioOutput::Stop(sound);
    // In the second round this sound has just been stopped, and setting its volume must not bring
    // it back.
    AudioOutput::SetVolume(second, 1);  // as a source does every frame
  }
  recorder.Listen();

  std::ifstream in(recorder.path, std::ios::binary);
  int most = 0, steepestFall = 0, last = 0;
  for (std::int16_t sides[2]; in.read(reinterpret_cast<char*>(sides), sizeof sides); last = sides[0]) {
    most = std::max<int>(most, sides[0]);
    // Compares neighbouring samples. A sound cut off at once would fall by 8000 in one step, so
    // staying below 160 takes a fade.
    steepestFall = std::max(steepestFall, last - sides[0]);
  }
  EXPECT_NEAR(most, Level, Level / 50);
  EXPECT_LT(steepestFall, Level / 50) << "it clicks";
  EXPECT_EQ(last, 0);
}

TEST_F(Audio, LoudSoundsTogetherAreSoftenedInsteadOfClipped) {
  const Recorder recorder;
  const AudioClip loud(WavFile(1, 30000, 44100).path), step(WavFile(1, 8000, 4000, 44100).path);
  AudioOutput::Start(loud, 0, 1, true, 1);
  AudioOutput::Start(step, 0, 1, true, 1);
  for (int i = 0; i < 5; ++i) recorder.Listen();
  int behindTheStep = 0;
  std::ifstream in(recorder.path, std::ios::binary);
  for (std::int16_t sides[2]; in.read(reinterpret_cast<char*>(sides), sizeof sides);) {
    // The sums are 38000 before the step and 34000 behind it, both above the 32767 a sample can
    // hold. Plain clipping would flatten both to 32767 and hide the step.
    behindTheStep += sides[0] > 27000 && sides[0] < 29000;
  }
  EXPECT_GT(behindTheStep, 200);
}

TEST_F(Audio, ALoopStartedHalfwayRepeatsInFull) {
  const Recorder recorder;
  const AudioClip hum(WavFile(1, 4000, 8000, 44100).path);
  // Starts in the second half, where samples are 8000. The 4000 of the first half is held only if
  // the loop goes back to the clip's real beginning and not to 0.45 s.
  AudioOutput::Start(hum, 0.45f, 1, true, 1);
  for (int i = 0; i < 4; ++i) recorder.Listen();
  int ofItsBeginning = 0;
  std::ifstream in(recorder.path, std::ios::binary);
  for (std::int16_t sides[2]; in.read(reinterpret_cast<char*>(sides), sizeof sides);) {
    ofItsBeginning += std::abs(sides[0] - 4000) < 10;
  }
  EXPECT_GT(ofItsBeginning, 2000);
}

TEST_F(Audio, TheSoftestSoundEndsWhenThereAreTooMany) {
  const Recorder recorder;
  std::vector<std::unique_ptr<AudioClip>> clips;  // equal ones would be heard as one
  std::vector<std::uint64_t> sounds;
  const auto start = [&](float volume) {
    clips.push_back(std::make_unique<AudioClip>(WavFile(1, 100, 44100).path));
    return AudioOutput::Start(*clips.back(), 0, 1, true, volume);
  };
  // Fills the channels, with the sixth sound as the softest. A new one at 0.1 is softer still and
  // is refused; one at 1 takes the sixth one's place.
  for (int i = 0; i < 32; ++i) sounds.push_back(start(i == 5 ? 0.2f : 0.5f));
  EXPECT_EQ(start(0.1f), 0u);
  EXPECT_NE(start(1), 0u);
  for (std::size_t i = 0; i < sounds.size(); ++i) EXPECT_EQ(AudioOutput::SetVolume(sounds[i], 0.5f), i != 5) << i;
}

TEST_F(Audio, MutedSoundsPauseAndResume) {
  const Recorder recorder;
  const AudioClip hum(WavFile(1, 8000, 44100).path);
  AudioOutput::Start(hum, 0, 1, false, 1);
  recorder.Listen();
  AudioOutput::SetMuted(true);
  for (int i = 0; i < 9; ++i) recorder.Listen();  // longer than the sound
  // Only what is recorded from here on counts. A sound that had run on while muted would be over
  // by now and leave silence.
  const auto muted = std::filesystem::file_size(recorder.path);
  AudioOutput::SetMuted(false);
  recorder.Listen();

  std::ifstream in(recorder.path, std::ios::binary);
  in.seekg(static_cast<std::streamoff>(muted));
  int most = 0;
  for (std::int16_t sides[2]; in.read(reinterpret_cast<char*>(sides), sizeof sides);)
    most = std::max<int>(most, sides[0]);
  EXPECT_GT(most, 7000);
}

TEST_F(Audio, TheGameRunsSilentlyWithoutADevice) {
  const LogCapture log;
  EXPECT_NO_THROW(AudioOutput::Open());
  source.SetClip(clip);
  source.Play();
  stage.Step(1);
  EXPECT_FLOAT_EQ(source.Time(), 1);
}

TEST_F(Audio, TheMixerBlendsBetweenSnapshots) {
  AudioMixer mixer({{"Music", 0.5f}, {"Effects", 1}}, {{"Normal", {}}, {"Paused", {{"Music", 0}}}});
  EXPECT_EQ(mixer.Volume("Music"), 0.5f);
  mixer.TransitionTo("Paused", 1);
  stage.Step(0.5f);
  EXPECT_FLOAT_EQ(mixer.Volume("Music"), 0.25f);
  // Paused does not mention Effects, so it keeps its configured volume, while Music is halfway
  // from 0.5 to 0.
  EXPECT_EQ(mixer.Volume("Effects"), 1);
  stage.Step(0.5f);
  EXPECT_EQ(mixer.Volume("Music"), 0);
  // A transition of 0 s applies at once, without a step.
  mixer.TransitionTo("Normal", 0);
  EXPECT_EQ(mixer.Volume("Music"), 0.5f);
  mixer.SetGroupVolume("Music", 0.5f);
  EXPECT_EQ(mixer.Volume("Music"), 0.25f) << "half of what is configured";
  mixer.SetGroupVolume("Music", 1);
  EXPECT_EQ(mixer.Volume("Music"), 0.5f);
  EXPECT_THROW(mixer.TransitionTo("Party", 1), KeyMissingError);
}

}  // namespace
}  // namespace engine
