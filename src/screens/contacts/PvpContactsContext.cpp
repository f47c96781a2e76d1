#include "screens/contacts/PvpContactsContext.h"

#include "base/Register.h"
#include "model/map/RadarCommands.h"

namespace vantrel {

VANTREL_TYPE(NotesTabContext, SimpleContext, "Assets.Mobile.ViewModel.PvpContacts.NotesTabContext", FIELD(Tabs))
VANTREL_TYPE(PvpContactsContext, FormContextBase, "Assets.Mobile.ViewModel.PvpContacts.PvpContactsContext", FIELD(Tabs))

void NotesTabContext::Set(UserContactGroupId group, std::optional<ContactId> contact) {
    const auto tab = static_cast<int32_t>(group) - 1;
    if (contact) (*Tabs)[tab].As<NotesSubTabContext>()->Select(contact->Id);
    Tabs->SetTab(tab);
}

void PvpContactsContext::Initialize(const UserReadGuard&) {
    TitleText.SetLocalizedValue("form-pvpContacts-caption");
    const auto& state = *NotEmptyState();
    Notes->Set(state.GroupToOpen.value_or(UserContactGroupId::Robbery), state.ContactToSelect);
    Tabs->SetTab(static_cast<int32_t>(state.TabToOpen));
    Tabs->OnTabIndexChange.Subscribe([this] { NotEmptyState()->TabToOpen = PvpContactsTab{Tabs->Index()}; });
}

void PvpContactsContext::OnEnabled() {
    FormContext::OnEnabled();
    New<GetLocationsCmd>()->IfFinished([self = Ref(this)] { self->ResourcesCashes->MarkAsDirty(); })->Execute();
}

}
