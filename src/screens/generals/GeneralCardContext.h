#pragma once

#include "screens/controls/ResourcesContext.h"
#include "screens/generals/GeneralsHelper.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class GeneralSkillContext : public Context {
    VANTREL_OBJECT(GeneralSkillContext)
    struct Params {
        GeneralTypeId GeneralType;
        int32_t SkillType, SkillLevel;
        double Power;
    };
    IntProperty Level;
    /// The level and the highest level, for example "1/5".
    StringProperty LevelProgress;
    StringProperty Name, Power;

    void Set(const Params& params);
    static List<Params> GetParams(const UserReadGuard& user, const UserVantrelDataGeneral& general);
};

/// Why a general is highlighted in a list. `Simple` means that the general is selected. `ImproveOrActivate` means that
/// the general will be improved, or is active in the base. `Sacrifice` means that the improvement of another general
/// will use up this general.
VANTREL_ENUM(GeneralSelectionType, int32_t, None = 0, Simple = 1, ImproveOrActivate = 2, Sacrifice = 3)

/// Shows a general with level, skills and current state.
class GeneralItemContext : public Context {
    VANTREL_OBJECT(GeneralItemContext)
    LongProperty GeneralId;
    StringProperty Name, Specialization, RarenessText;
    /// The rank as stars, followed by the awakening level, for example "★★★ +1".
    StringProperty Rank;
    /// The two parts of `Rank`.
    StringProperty Stars;
    IntProperty AwakeningLevel;
    StringProperty LevelProgress, ExperienceProgress;
    DoubleProperty ExperienceValue;
    /// The type of the general. The file name of the general's picture is this number.
    IntProperty GeneralType;
    IntProperty Element, Attack, CriticalHit;
    IntProperty StateIndex;
    StringProperty StateText;
    /// The time until a dead general is alive again, or until a marching general arrives.
    StringProperty TimeLeft;
    BoolProperty IsDead, IsMaxLevel, IsMaxAwakeningLevel, IsMaxLevelSkills;
    /// The general's skill with the greatest power, for example "Infantry 12.5 %". When the player chooses a general
    /// for a fight against a monster, this is the general's attack instead.
    StringProperty StrongestSkill;
    /// Says how many more levels the general can reach after an awakening. Empty if the general is already awakened.
    StringProperty AwakeningRewardLevels;
    /// If false, the general is shown darker, because the current page can't use this general.
    BoolProperty IsAvailable{true};
    /// True if the player chose this general for the last march to this type of target.
    BoolProperty IsLastUsed;
    BoolProperty IsEmpty{true};
    IntProperty SelectionTypeIndex;
    Child<ContextList<GeneralSkillContext>> Skills;

    Action<int64_t> OnSelect;
    /// Shows one of the player's generals. Clears the card if `general` is null. If the player is choosing a general to
    /// improve, `improving` is the kind of improvement.
    void Set(const UserReadGuard& user, const Ref<UserGeneralInfo>& general,
             GeneralImprovingParam improving = GeneralImprovingParam::None);
    /// Shows the general, but not what the general is doing now, for example being on a march. Use this for generals of
    /// other players.
    void ShowLooks(const UserReadGuard& user, const UserVantrelDataGeneral& general);
    /// Updates the remaining times on all cards. Returns false if the state of a general has changed. The list must
    /// then be sorted and filled again.
    static bool ShowTimes(const UserReadGuard& user, const ContextList<GeneralItemContext>& cards);
    void OnClick() { OnSelect.SafeInvoke(GeneralId); }
    void OnRevive();

private:
    bool ShowTime(const UserReadGuard& user);
    void ShowExperience(double experience, double neededExperience);

    GeneralImprovingParam _improving{};
};

}
