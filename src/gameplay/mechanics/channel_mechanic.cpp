/*
 * Ties a mechanism to one of the palette's channels, colors its sprites to match, and publishes on
 * and off signals for that channel. Signal remembers what it last sent, so that OnDestroy can
 * release a channel still held.
 */
#include "gameplay/mechanics/channel_mechanic.h"

#include "foundation/params/param_json.h"

namespace gameplay {

using foundation::MaxKey;
using foundation::ParamWriter;
using foundation::ValuesKey;

namespace {

foundation::ParamSet ChannelSpec() {
  foundation::ParamSet spec{foundation::EditorKind::Index};
  ParamWriter::SetInt(spec, MaxKey, static_cast<int>(ChannelPalette.size()) - 1);
  foundation::SetJson(spec, ValuesKey, std::vector(ChannelPalette.begin(), ChannelPalette.end()));
  return spec;
}

}  // namespace

void ChannelMechanic::DeclareChannel() {
  auto& channel = AddParamDefinition<foundation::IntParamDefinition>("channel", "0", ChannelSpec());
  channel.Value.Subscribe(*this, [this](int now) {
    // The value is an index into the palette, so 7 becomes 4 and -1 becomes 0.
    _channel = engine::Clamp(now, 0, static_cast<int>(ChannelPalette.size()) - 1);
    for (const auto& part : _colored) part->SetColor(ChannelPalette[static_cast<std::size_t>(_channel)]);
  });
}

void ChannelMechanic::Signal(bool isOn) {
  _isHolding = isOn;
  GetMessageHub().Publish(foundation::ChannelSignal(*this, _channel, isOn));
}

void ChannelMechanic::OnDestroy() {
  // Comes before the base class's OnDestroy, while the mechanism can still publish. One that holds
  // nothing sends nothing.
  if (_isHolding) Signal(false);
  WorldMechanic::OnDestroy();
}

void ChannelMechanic::Play(app::SoundId sound) const {
  if (_sounds) _sounds->Events.PlayId.Publish(sound);
}

}  // namespace gameplay
