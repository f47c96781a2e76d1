#include "engine/audio/AudioMixer.h"

#include <cmath>

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(AudioMixerGroup, Object, FIELD(Name), FIELD(Parent), FIELD(Volume))
VANTREL_TYPE(AudioMixer, EngineAsset, FIELD(Groups), FIELD(Values))

List<Ref<AudioMixerGroup>> AudioMixer::FindGroups(const String& name) const {
    return Groups
        .Where([&](const auto& group) { return group->Name.View().find(name.View()) != std::string_view::npos; })
        .ToList();
}

std::optional<float> AudioMixer::GetFloat(const String& name) const {
    float value = 0;
    if (String::IsNullOrEmpty(name) || !Values.TryGetValue(name, value)) return {};
    return value;
}

bool AudioMixer::SetFloat(const String& name, float value) {
    if (!GetFloat(name)) return false;
    Values[name] = value;
    return true;
}

float AudioMixer::Gain(const String& group) const {
    constexpr float Silence = -80;  // groups with this volume or less can't be heard
    float decibels = 0;
    auto name = group;
    // Add up the volumes of the group, its parent, the parent's parent and so on. If a file by mistake makes two groups
    // each other's parents, this would never end. So the number of steps is limited to the number of groups.
    for (int32_t i = 0; i < Groups.Count(); ++i) {
        const auto mixerGroup = Groups.FirstOrDefault([&](const auto& candidate) { return candidate->Name == name; });
        if (!mixerGroup) break;
        // `Volume` is the name of a number in `Values`, for example "MusicVolume".
        const float groupDecibels = GetFloat(mixerGroup->Volume).value_or(0);
        if (groupDecibels <= Silence) return 0;
        decibels += groupDecibels;
        name = mixerGroup->Parent;
    }
    return std::pow(10.0f, decibels / 20);
}

}
