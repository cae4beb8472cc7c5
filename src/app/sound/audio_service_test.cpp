// The game's sounds as configured in content/sounds/.
#include "app/sound/audio_service.h"

#include <gmock/gmock.h>

#include "app/saved/player_settings.h"
#include "app/sound/audio_mixer_router.h"
#include "engine/assets/assets.h"
#include "engine/assets/instantiate.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/objects/stage.h"

namespace app {
namespace {

using engine::Assets;
using engine::AudioClip;
using engine::AudioMixer;
using engine::AudioSource;

// Places sound prefabs on a stage and judges them by how many of their sources are playing. The
// captured log reveals errors, and the bell lasts two seconds, which the steps in the tests rely
// on.
struct Sounds : testing::Test {
  static AudioService& Make(const std::string& address) {
    return engine::Instantiate(*Assets::Find<AudioService>(address));
  }
  // Counts sources rather than clips, so one-shots that overlap on one source count once.
  static int CountPlaying(const engine::Component& sounds) {
    const auto sources = sounds.GetObject().FindAll<AudioSource>();
    return static_cast<int>(std::ranges::count_if(sources, &AudioSource::IsPlaying));
  }

  engine::Stage stage;
  engine::LogCapture log;
  AudioClip bell{"bell", 2};
};

TEST_F(Sounds, AreRequestedByMeaning) {
  AudioService& sounds = Make("sounds/things");
  sounds.Events.PlayId.Publish(SoundId::Landing);
  // Must not add a playing source: the count below is that of Landing alone.
  sounds.Events.PlayId.Publish(SoundId::None);
  EXPECT_EQ(CountPlaying(sounds), 1);
  sounds.Events.SwitchId.Publish({SoundId::GateOpening, true});
  EXPECT_EQ(CountPlaying(sounds), 2);
  // Switching a single clip off pauses its source, which takes it out of the count while Landing
  // goes on.
  sounds.Events.SwitchId.Publish({SoundId::GateOpening, false});
  EXPECT_EQ(CountPlaying(sounds), 1);
  sounds.Events.SoundEnabled.Publish(false);
  EXPECT_EQ(CountPlaying(sounds), 0);
}

TEST_F(Sounds, StartWithAMapOrWithTheClipsOfALevel) {
  AudioService& map = Make("sounds/tiles");
  AudioService& level = Make("sounds/scene");
  // Start switches the playlists on, so a frame has to pass before they are counted.
  stage.Step();
  EXPECT_EQ(CountPlaying(map), 2);  // air and music
  EXPECT_EQ(CountPlaying(level), 0);
  // The last value, IsPlayed, makes the service switch the sound on as soon as it has its new
  // clips.
  level.Events.Requests.Publish({SoundId::Air, {bell}, true});
  level.Events.Requests.Publish({SoundId::Depth, {bell}, true});
  EXPECT_EQ(CountPlaying(level), 2);
  EXPECT_TRUE(log.Texts().empty());
}

TEST_F(Sounds, OneShotsKeepTheirClips) {
  AudioService& sounds = Make("sounds/character");
  sounds.Events.Requests.Publish({SoundId::Step, {bell}, true});
  // Accepted without an error, so the log below names only the step, whose request was refused.
  sounds.Events.Requests.Publish({SoundId::Joy, {}, true});  // no clips from now on
  EXPECT_EQ(CountPlaying(sounds), 0);
  EXPECT_THAT(log.Texts(), testing::ElementsAre(testing::HasSubstr("\"step\"")));
}

TEST_F(Sounds, EveryPrefabAndClipExists) {
  int entries = 0;
  for (AudioService* const prefab : Assets::FindAll<AudioService>("sounds")) {
    AudioService& sounds = engine::Instantiate(*prefab);
    // Publishing every id makes each matching entry create its source, so the sources found below
    // stand for the entries.
    for (const auto& [id, name] : NamesOf(SoundId())) sounds.Events.PlayId.Publish(id);
    entries += static_cast<int>(sounds.GetObject().FindAll<AudioSource>().size());
  }
  // Keeps the test from passing when hardly any prefabs are found.
  EXPECT_GT(entries, 20);
  // The message after << is evaluated only on failure, so front() is not called on an empty log.
  EXPECT_TRUE(log.Texts().empty()) << log.Texts().front();
}

TEST_F(Sounds, OfWindowsAreTheirOwnOrTheDefault) {
  AudioMixerRouter& router = engine::Instantiate(*Assets::Find<AudioMixerRouter>("sounds/windows"));
  router.PlayClip(WindowSound::Won, nullptr);
  ASSERT_EQ(CountPlaying(router), 1);
  EXPECT_EQ(router.Get<AudioSource>().Group().name, "interface");
  // The bell would be over after 2.2 seconds. Still hearing something shows that the default clip
  // was played, which ends before 3.2 seconds.
  stage.Step(2.2f);
  EXPECT_EQ(CountPlaying(router), 1);
  stage.Step(1);
  EXPECT_EQ(CountPlaying(router), 0);
  router.PlayClip(WindowSound::Won, bell);
  stage.Step(2.2f);
  EXPECT_EQ(CountPlaying(router), 0);

  // This router has no default clips, so the clip stays null and nothing may play.
  auto& silent = engine::GameObject::Create("silent").Add<AudioMixerRouter>();
  silent.PlayClip(WindowSound::Open, nullptr);
  EXPECT_EQ(CountPlaying(silent), 0);
}

TEST_F(Sounds, OnlyTheOpeningWindowIsHeardWhenItReplacesAnother) {
  AudioMixerRouter& router = engine::Instantiate(*Assets::Find<AudioMixerRouter>("sounds/windows"));
  const auto play = [&](WindowSound kind) {
    router.PlayClip(kind, kind == WindowSound::Open ? engine::Ref<AudioClip>(bell) : nullptr);
  };
  // When the close comes first, the opening clip replaces it on the shared source. When it comes
  // second, it arrives 0.1 seconds after the opening and is dropped.
  for (const bool opensFirst : {false, true}) {
    play(opensFirst ? WindowSound::Open : WindowSound::Close);
    stage.Step(0.1f);
    play(opensFirst ? WindowSound::Close : WindowSound::Open);
    EXPECT_EQ(CountPlaying(router), 1);
    stage.Step(1);
    EXPECT_EQ(CountPlaying(router), 1) << "the bell is longer";
    // Lets the bell run out, so that the second round starts in silence.
    stage.Step(1.5f);
  }
}

TEST_F(Sounds, FollowTheMoodOfTheGame) {
  auto& router = engine::GameObject::Create("router").Add<AudioMixerRouter>();
  const engine::AudioGroup effects = GetGroup(SoundGroup::Effects);
  const float normal = effects.Volume();
  EXPECT_GT(normal, 0);
  router.SwitchSnapshot(SoundMood::Paused, 1);
  stage.Step(0.5f);
  // Half of a one-second fade towards 0 has passed.
  EXPECT_NEAR(effects.Volume(), normal / 2, 0.01f);
  stage.Step(1);
  EXPECT_EQ(effects.Volume(), 0);
  // With a duration of 0 the volume is back without another step.
  router.SwitchSnapshot(SoundMood::Normal, 0);
  EXPECT_EQ(effects.Volume(), normal);
}

TEST_F(Sounds, AreSilentUntilThePlayerSwitchesThemOnAgain) {
  const engine::AudioGroup effects = GetGroup(SoundGroup::Effects);
  const float normal = effects.Volume();
  // Created before the settings, which save each change at once, so that the changes land in this
  // folder.
  const engine::TemporaryFolder folder;
  PlayerSettings player;
  engine::GameObject::Create("router").Add<AudioMixerRouter>().Construct(player);
  player.Number.Set(PlayerSettings::Silent);
  EXPECT_EQ(effects.Volume(), 0);
  player.Number.Set(0);
  EXPECT_EQ(effects.Volume(), normal);
}

// The first mixer created is the game's.
TEST_F(Sounds, FallBackToTheNormalMoodAndTheFirstGroup) {
  // Has neither a "muffled" snapshot nor an "interface" group, so both requests below must fall
  // back.
  AudioMixer plain({{"effects", 1}}, {{"normal", {}}});
  auto& router = engine::GameObject::Create("router").Add<AudioMixerRouter>();
  router.SwitchSnapshot(SoundMood::Muffled, 0);
  EXPECT_EQ(plain.Snapshot(), "normal");
  EXPECT_EQ(GetGroup(SoundGroup::Interface), (engine::AudioGroup{plain, "effects"}));
}

}  // namespace
}  // namespace app
