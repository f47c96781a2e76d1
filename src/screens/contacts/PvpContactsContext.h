#pragma once

#include "model/messages/UserContactData.h"
#include "screens/contacts/ContactNotesContext.h"
#include "screens/contacts/ContactSearchContext.h"
#include "screens/contacts/ContactsContext.h"
#include "screens/forms/FeatureStates.h"
#include "screens/troops/radar/RadarListContexts.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// What the player has noted of others, a tab for each group.
class NotesTabContext : public SimpleContext {
    VANTREL_OBJECT(NotesTabContext)
public:
    Child<NotesSubTabContext> Robbery{UserContactGroupId::Robbery}, Attack{UserContactGroupId::Attack},
        Acquaintance{UserContactGroupId::Acquaintance}, Interaction{UserContactGroupId::Interaction};
    /// In the order of `UserContactGroupId`.
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Robbery, Attack, Acquaintance, Interaction}};

    /// Keeps what the player chooses in that record.
    void Set(const Ref<PvpContactsState>& state);
    /// Nobody is chosen or looked for any more.
    void Reset();

private:
    Ref<PvpContactsState> _state;
};

/// Other players: to look for, and noted.
class PvpContactsContext : public FormContext<PvpContactsState> {
    VANTREL_OBJECT(PvpContactsContext)
public:
    Child<PvpTabContext> Pvp;
    Child<RadarLocationsContext> ResourcesCashes{true};
    Child<NotesTabContext> Notes;
    Child<ContactsContext> Contacts;
    /// Dynamic mines that the player can use.
    IntProperty DynamicLocationsCount;
    /// In the order of `PvpContactsTab`.
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Pvp, ResourcesCashes, Notes, Contacts}};

protected:
    void Initialize(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnEnabled() override;

private:
    void OnTabChosen();
};

}
