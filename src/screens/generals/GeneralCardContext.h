#pragma once

#include "screens/controls/ResourcesContext.h"
#include "screens/generals/GeneralsHelper.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// What a general is good at.
class GeneralSkillContext : public SimpleContext {
    VANTREL_OBJECT(GeneralSkillContext)
    struct Params {
        GeneralTypeId GeneralType;
        int32_t SkillType, SkillLevel;
        double Power;
    };
    IntProperty Level;
    StringProperty Name, Power;

    void Set(const Params& params);
    static List<Params> GetParams(const UserReadGuard& user, const UserVantrelDataGeneral& general);
};

/// How a general is marked among others.
VANTREL_ENUM(GeneralSelectionType, int32_t, None = 0, Simple = 1, ImproveOrActivate = 2, Sacrifice = 3)

/// A general: who he is, how strong, and what he does at the moment.
class GeneralItemContext : public SimpleContext {
    VANTREL_OBJECT(GeneralItemContext)
    LongProperty GeneralId;
    StringProperty Name, Specialization, RarenessText;
    /// Its stars, and how often he was awakened.
    StringProperty Rank;
    StringProperty LevelProgress, ExperienceProgress;
    DoubleProperty ExperienceValue;
    /// His type, as his picture is called.
    IntProperty GeneralType;
    IntProperty Element, Attack, CriticalHit;
    IntProperty StateIndex;
    StringProperty StateText;
    /// Until he is alive, or there.
    StringProperty TimeLeft;
    BoolProperty IsDead, IsMaxLevel, IsMaxAwakingLevel, IsMaxLevelSkills;
    /// What he is best at: "Infantry 12.5 %".
    StringProperty StrongestSkill;
    /// How many levels open for him once he is awakened; "" for none.
    StringProperty AwakeningRewardLevels;
    /// On a page that can't use him he stands in the dark.
    BoolProperty IsAvailable{true};
    /// He went there last time.
    BoolProperty IsLastUsed;
    BoolProperty IsEmpty{true};
    IntProperty SelectionTypeIndex;
    Child<ContextList<GeneralSkillContext>> Skills;

    Action<int64_t> OnSelect;
    /// Null for none.
    void Set(const UserReadGuard& user, const Ref<UserGeneralInfo>& general,
             GeneralImprovingParam improving = GeneralImprovingParam::None);
    /// As others see him: without what he does.
    void ShowLooks(const UserReadGuard& user, const UserVantrelDataGeneral& general);
    /// False when one of them is in another state by now: where he stands, and who can be chosen, has to be found anew.
    static bool ShowTimes(const UserReadGuard& user, const ContextList<GeneralItemContext>& cards);
    void OnClick() { OnSelect.SafeInvoke(GeneralId); }
    void OnRevive();

private:
    bool ShowTime(const UserReadGuard& user);

    GeneralImprovingParam _improving{};
};

}
