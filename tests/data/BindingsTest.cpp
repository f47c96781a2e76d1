/*
 * Loads the templates and scenes from the resources and follows each binding path in them through
 * the type tables, without showing a screen. `Walk` goes down the nodes with a chain of `Place`
 * objects, finds the context of each path on that chain and collects mistakes, the members it
 * passed and the paths of all nodes. `Texts` finds the lines for its messages. The test then
 * compares the members that weren't passed with a list that `Unseen` reads and writes, so the
 * whole walk must come first.
 */
#include <yaml-cpp/yaml.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <unordered_map>

#include "base/text/Culture.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "engine/EngineFixture.h"
#include "engine/graphics/Graphic.h"
#include "engine/input/Colliders.h"
#include "engine/resources/BuiltIn.h"
#include "extras/binding/ActivityBindings.h"
#include "extras/binding/CommandBindings.h"
#include "extras/binding/ListBindings.h"
#include "extras/binding/LoaderBindings.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SignInResultDto.h"
#include "screens/alliance/AllianceLogoHelperBinding.h"
#include "screens/scene/MainSceneContext.h"
#include "screens/scene/MainSceneView.h"
#include "screens/scene/mapview/GlobalMapView.h"
#include "screens/scene/mapview/MapItemViews.h"
#include "screens/scene/sectorview/SectorBuildingView.h"
#include "screens/scene/sectorview/SectorView.h"
#include "screens/wizard/views/WizardClients.h"
#include "services/settings/SettingsManager.h"
#include "services/text/LocalizerWrapper.h"
#include "view/binding/CommandBindings.h"
#include "view/binding/ContextListBinding.h"
#include "view/binding/LookBindings.h"
#include "view/binding/ScrollBindings.h"
#include "view/binding/VirtualLayoutBinding.h"
#include "view/layout/VirtualLayout.h"
#include "view/shell/BaseView.h"
#include "view/shell/WaitingViewDataContext.h"
#include "view/widgets/IActivityStateSwitch.h"
#include "viewmodel/TabsContext.h"
#include "viewmodel/WaitingViewManager.h"
#include "viewmodel/containers/ObservableSet.h"

namespace vantrel {
namespace {

// Relative like the other paths here, so the test must run in the folder that contains `data`,
// `src` and `tests`.
const std::filesystem::path Resources = "data/Resources";
const char* const UnseenFile = "tests/data/unseen.txt";

/// The target of a step of a path. This is a context. The last step can also lead to a value, a list or a method.
struct Found {
    const TypeInfo* type = nullptr;       // null if the type isn't known
    bool isExact = false;                 // false if the object can have a derived type, for example in a list
    const MemberInfo* member = nullptr;   // the member that led to this target
    // Mutable because `TabOf` fills it through a const `Place` when the first tab needs it. Other
    // tabs that start from the same place then use the same object.
    mutable Ref<Context> made = nullptr;  // an object of this type, because type tables don't contain its tabs
};

/// A node of a template. `above` is its parent in the finished screen.
struct Place {
    // Points to a variable in a `Visit` call further up the stack, so a `Place` must not outlive
    // the walk below it. Null for the top node. For the root of a row or another template, this is
    // the place that holds the template, although the node itself has no parent.
    const Place* above;
    const SceneNode* node;
    String file;  // the file that contains the node
    // Set only if the node itself begins a context. Nodes without one find theirs through `above`.
    // A value with a null type means that the context is unknown and paths that start there aren't
    // checked.
    std::optional<Found> context = {};
    std::optional<BindingPath> master = {};
};

/// Finds the line of a text in a template.
class Texts {
public:
    /// Returns the file and the line where the component gets this text, such as "Units/Losses.yaml:5". Returns only
    /// the file if the line can't be found.
    std::string Find(const String& file, const SceneNode& node, std::string_view component, std::string_view text) {
        // The names from the top of the file down to the node. The top node itself is left out,
        // because the file as a whole describes it: for A/B/C these are B and C.
        std::vector<std::string> names;
        const SceneNode* at = &node;
        for (; at->Parent(); at = at->Parent().Get()) names.insert(names.begin(), std::string(at->Name().View()));
        const auto& root = Read(std::string(file.View()));
        // A file with a sequence has several top nodes, so here the name of the top node is needed
        // to choose one.
        if (root.IsSequence()) names.insert(names.begin(), std::string(at->Name().View()));
        const auto found = FindIn(std::string(file.View()), root, names, component, text);
        return found.empty() ? std::string(file.View()) : found;
    }

private:
    const YAML::Node& Read(const std::string& file) {
        // Each file is parsed once. `FindIn` holds references to these nodes while it reads
        // further files. That works because a `std::map` doesn't move its entries when others are
        // added.
        const auto known = _read.find(file);
        return known != _read.end() ? known->second
                                    : _read.emplace(file, YAML::LoadFile(Resources / file)).first->second;
    }
    static std::string Text(const YAML::Node& node, const char* name) {
        // Only maps are asked, because yaml-cpp throws when a scalar is indexed by a name. A
        // missing value or one that isn't a scalar gives an empty text.
        const auto value = node.IsMap() ? node[name] : YAML::Node();
        return value && value.IsScalar() ? value.Scalar() : "";
    }
    static std::string NameOf(const YAML::Node& node) {
        // A node without a name is called after its template: "Units/Row" gives "Row". Without a
        // slash, `rfind` gives `npos`, and adding 1 makes it 0, so the whole text is the name.
        const auto name = Text(node, "name"), from = Text(node, "from");
        return !name.empty() ? name : from.empty() ? "Node" : from.substr(from.rfind('/') + 1);
    }
    static int LineOf(const YAML::Node& node, std::string_view text) {
        // The marks of yaml-cpp count lines from 0. The added 1 gives the line as editors show it
        // and leaves 0 free to mean that nothing was found.
        if (node.IsScalar()) return node.Scalar() == text ? node.Mark().line + 1 : 0;
        for (const auto& entry : node)
            if (const int line = LineOf(node.IsMap() ? entry.second : YAML::Node(entry), text)) return line;
        return 0;
    }
    std::string FindIn(const std::string& file, const YAML::Node& node, std::span<const std::string> names,
                       std::string_view component, std::string_view text) {
        // No names are left, so this is the node itself, and its keys are compared with the
        // component. The part of a key from "#" on doesn't count.
        if (names.empty() && node.IsMap()) {
            for (const auto& entry : node) {
                const auto& name = entry.first.Scalar();
                const int line = name.substr(0, name.find('#')) == component ? LineOf(entry.second, text) : 0;
                if (line) return file + ":" + std::to_string(line);
            }
        } else if (!names.empty()) {
            // Siblings can have the same name. So an empty result from one child doesn't end the
            // search, and the next child with this name is tried.
            for (const auto& child : node.IsMap() ? node["children"] : node)
                if (NameOf(child) == names[0])
                    if (auto found = FindIn(file, child, names.subspan(1), component, text); !found.empty())
                        return found;
        }
        // What isn't in this file can come from the template that the node is made from. The
        // search goes on there with the names that are left, and the result then names that file.
        const auto from = Text(node, "from");
        return from.empty() ? "" : FindIn(from + ".yaml", Read(from + ".yaml"), names, component, text);
    }

    std::map<std::string, YAML::Node> _read;
};

/// Checks all bindings in the templates of whole screens. Follows each path with the type tables.
class Walk {
public:
    void Template(const String& name, const SceneNode& top) { Visit({nullptr, &top, name + ".yaml"}, nullptr); }

    // A set, because the same template can be visited from many places and would repeat its
    // mistakes.
    std::set<std::string> mistakes;
    std::set<const MemberInfo*> seen;
    /// The paths of all nodes. They begin with the name of the screen. The rows of lists are called "N".
    std::set<std::string> paths;

private:
    enum class Wanted { Value, List, Context, Command };

    // Nodes.

    static std::string PathOf(const Place& place) {
        // A node without a parent that still has a place above it is the root of a template, such
        // as a row. Its place is called "N", for example "Screen/List/N/Title".
        const bool isRow = place.above && !place.node->Parent();
        const auto name = isRow ? "N" : std::string(place.node->Name().View());
        return place.above ? PathOf(*place.above) + "/" + name : name;
    }

    // Checks a node, the templates of its components and then its children. `given` is the context
    // that a list or the base gives to the root of a template, and it goes before a `DataContext`
    // on that node. The context and the master path must be set before the components are checked,
    // because their paths can begin at this very place.
    void Visit(Place place, const Found* given) {
        paths.insert(PathOf(place));
        if (given)
            place.context = *given;
        else if (const auto data = place.node->Get<DataContext>())
            place.context = ContextOf(*data, place);
        if (const auto master = place.node->Get<BindingMasterPath>()) place.master = BindingPath(master->MasterPath);

        const auto components = place.node->GetAll<Component>();
        // Filled by the first loop and read by the second. They can't be one loop, because a
        // component with row templates can come before the binding that tells the type of its
        // rows.
        std::map<const Component*, Found> items;  // the items of each list
        for (const auto& component : components) {
            if (component->GetType().Is(BaseBinding::ThisType)) FollowPathsOf(*component, *component, place, items);
            CheckChoiceOf(*component, place);
            // This binding only sets a state. If it has no target, doesn't go down to the children
            // and no switch on the node reacts to it, the player sees no difference. The button
            // variant is exempt.
            const auto state = component.As<UUIDisableHsvBinding>();
            if (state && !state->TargetForDisable && !state->Recursively && !place.node->Get<IActivityStateSwitch>() &&
                !state.Is<UUIButtonDisableHsvBinding>())
                Mistake(place, *component, state->Path.Text.View(), "nothing shows the state");
            if (const auto click = component.As<OnClickBinding>(); click && !CanBeHit(*place.node))
                Mistake(place, *component, click->Path.Text.View(), "nothing there can be tapped");
        }
        for (const auto& component : components) {
            const Component* list = component.Get();
            // `VirtualLayout` holds the row templates, but the path of the list is in another
            // component on the same node.
            if (component.Is<VirtualLayout>()) list = place.node->Get<VirtualLayoutOnCameraBinding>().Get();
            const bool isList = list && list->GetType().Is(BaseBinding::ThisType);
            Found item = isList ? items[list] : Found();  // empty if the path of the list is wrong
            // The base adds the arrow for quests to the slot of a building.
            const bool isBase = component.Is<VantrelSectorView>();
            if (isBase) item = {&SectorBuildingContext::ThisType, true};
            VisitTemplatesOf(*component, place, isList || isBase ? &item : nullptr);
            if (const auto slot = component.As<UUISectorBuildingView>()) VisitBuildingsOf(*slot, place);
        }
        // Children get no context from here. They find it through `above`, which points to the
        // local `place`.
        for (const auto& child : place.node->Children()) Visit({&place, child.Get(), place.file}, nullptr);
    }

    /// Checks a binding that selects one of several values. `OutOfRangeCaseIndex` is the index of the value for all
    /// other numbers, so this value must exist.
    void CheckChoiceOf(const Component& binding, const Place& place) {
        // Recognizes these bindings by the names of their members, so a new binding with the same
        // three members is checked too.
        const auto& type = binding.GetType();
        const auto *values = type.FindMember("Values"), *other = type.FindMember("OutOfRangeCaseIndex"),
                   *path = type.FindMember("Path");
        if (!values || !other || !path) return;
        // The type table gives offsets, so the members are read straight from the object's memory.
        // A list member is a pointer to its storage and can be null. With three values the index 2
        // passes, and 3 is a mistake.
        const auto* from = reinterpret_cast<const std::byte*>(&binding);
        const auto* list = *reinterpret_cast<ListStorage* const*>(from + values->offset);
        if (list && *reinterpret_cast<const int32_t*>(from + other->offset) >= list->Count())
            Mistake(place, binding, reinterpret_cast<const BindingPath*>(from + path->offset)->Text.View(),
                    "there is no value with the number of OutOfRangeCaseIndex");
    }

    static bool CanBeHit(const SceneNode& node) {
        return node.GetAllBelow<Graphic>(true).Any(&Graphic::IsRaycastTarget) ||
               node.GetAllBelow<BoxCollider>(true).Count() > 0 || node.GetAllBelow<Collider2D>(true).Count() > 0;
    }

    /// Checks the templates that a component may add below its node.
    void VisitTemplatesOf(const Object& owner, const Place& place, const Found* item) {
        // Goes up through the base types, because each table is searched only for the members it
        // lists itself.
        for (const auto* type = &owner.GetType(); type; type = type->base)
            for (const auto& member : type->members) {
                if (!member.IsStored()) continue;
                const auto* held = member.type->kind == TypeKind::List ? member.type->element : member.type;
                const bool isNode = held == TypeOf<Link<SceneNode>>;
                // Two kinds of members matter: links to nodes and records with a path, since such
                // a record can hold templates of its own. This applies to single values and to the
                // elements of lists.
                if (!isNode && !IsRecordWithPath(*held)) continue;
                for (const auto& object : ObjectsIn(owner, member)) {
                    // A record is searched in the same way with the same item. A linked node
                    // counts as a template only if it is the root of another tree. Nodes of the
                    // current tree are reached through their parents, and visiting them here would
                    // check them twice in a wrong place.
                    if (!isNode)
                        VisitTemplatesOf(*object, place, item);
                    else if (const auto& node = static_cast<const SceneNode&>(*object);
                             !node.Parent() && &node != Top(place))
                        VisitTemplate(node, place, item);
                }
            }
    }
    void VisitBuildingsOf(const UUISectorBuildingView& slot, const Place& place) {
        // Takes the folder of the slot's path, so "A/B/C" gives "A/B", and visits all templates in
        // it. They get no item, so their paths use the context of the slot unless they set their
        // own.
        const auto folder = slot.ResourcesPath.Substring(0, slot.ResourcesPath.LastIndexOf("/"));
        for (const auto& building : BuiltIn::LoadAll<SceneNode>(folder)) VisitTemplate(*building, place, nullptr);
    }
    void VisitTemplate(const SceneNode& node, const Place& place, const Found* item) {
        const auto file = FileOf(node);
        // A template can contain itself, for example in nested lists. It is checked only once.
        for (const auto* at = &place; at; at = at->above)
            if (at->node == &node) return;
        // The template gets the current place as its parent. So a path in it can reach the
        // contexts outside, as it can in the finished screen.
        Visit({&place, &node, file}, item);
    }
    // Returns the root of the tree that contains the node. It doesn't go on to the place that
    // holds a template, unlike a walk along `above`.
    static const SceneNode* Top(const Place& place) {
        const auto* node = place.node;
        while (node->Parent()) node = node->Parent().Get();
        return node;
    }
    // Finds the file of a template by the address of its root. An unknown root makes it go through
    // all resource files and note the roots that the store has for them. If none matches, the last
    // line adds an empty name, so the folder isn't searched again for this node.
    const String& FileOf(const SceneNode& node) {
        if (!_files.contains(&node))
            for (const auto& entry : std::filesystem::recursive_directory_iterator(Resources)) {
                const String file = entry.path().lexically_relative(Resources).string();
                if (!file.EndsWith(".yaml")) continue;
                if (const auto found = BuiltIn::Store()->Find(file.Replace(".yaml", ""), SceneNode::ThisType))
                    _files[found.Get()] = file;
            }
        return _files[&node];
    }

    // Contexts.

    Found ContextOf(const DataContext& data, const Place& place) {
        // Finds the type of context that a component will have at run time. A tab takes it from
        // the contexts above. The views in the table have a fixed one. The others name it in
        // `ContextType`. An unknown name is reported once here, and the null type then keeps the
        // paths below it silent.
        if (const auto* tab = dynamic_cast<const TabDataContext*>(&data)) return TabOf(*tab, place);
        static const std::pair<const TypeInfo*, const TypeInfo*> byCode[] = {
            {&MainSceneView::ThisType, &MainSceneContext::ThisType},
            {&VantrelSectorView::ThisType, &VantrelSectorContext::ThisType},
            {&UUISectorBuildingView::ThisType, &SectorBuildingContext::ThisType},
            {&GlobalMapView::ThisType, &GlobalMapContext::ThisType},
            {&WaitingViewDataContext::ThisType, &WaitingViewManager::ThisType},
        };
        // Compares for the same type, so a class derived from one of these views needs a line of
        // its own in the table.
        for (const auto& [view, context] : byCode)
            if (&data.GetType() == view) return {context, true};
        const auto* view = dynamic_cast<const BaseView*>(&data);
        const auto name = view ? view->ContextType.ViewOrEmpty() : std::string_view();
        const auto* type = name.empty() ? nullptr : Types::Find(name);
        if (!type || !type->Is(Context::ThisType))
            Mistake(place, data, name, Format("{0} has no context", data.GetType().Name()));
        return {type, true};
    }
    Found TabOf(const TabDataContext& tab, const Place& place) {
        // Begins above the tab, since the place of the tab has no context yet. If the tab links to
        // a `DataContext`, the search passes over all others until it reaches that node. Otherwise
        // the nearest context counts, and `FindDataContextInParent` must be set.
        const auto* from = place.above;
        while (from && (!from->context || (tab.DataContext && from->node != tab.DataContext->Node().Get())))
            from = from->above;
        if (!from || !from->context->type || (!tab.DataContext && !tab.FindDataContextInParent)) {
            Mistake(place, tab, tab.Path.Text.ViewOrEmpty(), "there is no context for the tab");
            return {};
        }
        const auto& context = *from->context;
        // The type tables don't say which tabs a context has, so a real object is made and asked.
        // A type without `create` leaves `made` null, which ends in the message that there is no
        // tab.
        if (!context.made && context.type->create) {
            try {
                context.made = Ref<Object>::Adopt(context.type->create()).Cast<Context>();
            } catch (const Exception& e) {
                Mistake(place, tab, "", Format("{0} can't be made: {1}", context.type->Name(), e.Message()));
                return {};
            }
        }
        const auto tabs =
            context.made ? context.made->FindInnerContext(tab.Path.Steps(), nullptr).As<TabsContext>() : nullptr;
        const auto made = tabs && tab.TabIndex < tabs->Count() ? (*tabs)[tab.TabIndex] : nullptr;
        // The object itself tells the exact type. It is kept in the result, so tabs inside this
        // tab are looked up in it and no second object is made.
        if (made) return {&made->GetType(), true, nullptr, made};
        Mistake(place, tab, tab.Path.Text.ViewOrEmpty(),
                Format("{0} has no tab {1}", context.type->Name(), tab.TabIndex));
        return {};
    }

    // Paths.

    /// Follows the paths of a binding, or of a record in it.
    void FollowPathsOf(const Component& binding, const Object& owner, const Place& place,
                       std::map<const Component*, Found>& items) {
        // Looks for paths in all stored members, including those of base types: a single path, a
        // list of paths, or a list of records that each have a path.
        for (const auto* type = &owner.GetType(); type; type = type->base)
            for (const auto& member : type->members) {
                if (!member.IsStored()) continue;
                const auto* at = reinterpret_cast<const std::byte*>(&owner) + member.offset;
                // An empty path is a field that the template doesn't use. For a list, the type of
                // its elements is kept for the rows, without `isExact`, since rows can have
                // derived types. The check of the value's type applies to the member "Path" alone,
                // as other paths can have other uses.
                const auto follow = [&](const BindingPath& path) {
                    if (path.Empty()) return;
                    const auto wanted = WantedBy(binding, owner, member);
                    const auto found = Follow(binding, path, wanted, place);
                    if (wanted == Wanted::List && found.type) items[&binding] = {found.type->element};
                    if (wanted == Wanted::Value && found.type && std::string_view(member.name) == "Path" &&
                        !Reads(binding, owner, *found.type))
                        Mistake(place, binding, path.Text.View(),
                                Format("{0} can't use what '{1}' is", binding.GetType().Name(), path.Text));
                };
                if (member.type == TypeOf<BindingPath>) {
                    follow(*reinterpret_cast<const BindingPath*>(at));
                } else if (member.type == TypeOf<List<BindingPath>>) {
                    if (const auto& paths = *reinterpret_cast<const List<BindingPath>*>(at))
                        for (const auto& path : paths) follow(path);
                } else if (member.type->kind == TypeKind::List && IsRecordWithPath(*member.type->element)) {
                    // The binding stays the same, but the record becomes the owner. `WantedBy` and
                    // `Reads` need both, because a `BooleanQuestion` sets its own rules inside any
                    // binding.
                    for (const auto& record : ObjectsIn(owner, member)) FollowPathsOf(binding, *record, place, items);
                }
            }
    }
    // Components are excluded although they can have a "Path" too. They are checked as part of
    // their own node.
    static bool IsRecordWithPath(const TypeInfo& type) {
        const auto* path = type.kind == TypeKind::Class ? type.FindMember("Path") : nullptr;
        return path && path->type == TypeOf<BindingPath> && !type.Is(Component::ThisType);
    }
    // Returns the objects in a member, whether it holds one or a list. Null values and null lists
    // add nothing, so callers needn't check for them. The elements of a list lie one after
    // another, so element i begins at i times the size of an element.
    static std::vector<Ref<Object>> ObjectsIn(const Object& owner, const MemberInfo& member) {
        std::vector<Ref<Object>> objects;
        const auto add = [&](const TypeInfo& type, const void* at) {
            if (auto object = Value::Copy(type, at).ToObject()) objects.push_back(std::move(object));
        };
        const auto* at = reinterpret_cast<const std::byte*>(&owner) + member.offset;
        if (member.type->kind != TypeKind::List) {
            add(*member.type, at);
        } else if (const auto* list = *reinterpret_cast<ListStorage* const*>(at)) {
            for (int32_t i = 0; i < list->Count(); ++i)
                add(*member.type->element, list->Items() + i * list->Traits().size);
        }
        return objects;
    }

    // Tells what kind of target a path needs. The order of the checks matters: for long presses
    // and swipes every path is a command, but for other commands only "Path" is. Their other
    // paths, such as `ArgPath`, fall through to a value.
    static Wanted WantedBy(const Component& binding, const Object& owner, const MemberInfo& path) {
        const auto& type = binding.GetType();
        const bool isMain = std::string_view(path.name) == "Path";
        if (type.Is(OnLongPressBinding::ThisType) || type.Is(SwipeBinding::ThisType) ||
            (isMain && type.Is(CommandBinding::ThisType)))
            return Wanted::Command;
        if (isMain && (type.Is(SceneContextBinding::ThisType) || type.Is(ContextActivityBinding::ThisType) ||
                       type.Is(AllianceLogoHelperBinding::ThisType)))
            return Wanted::Context;
        for (const auto* list :
             {&ContextListBinding::ThisType, &LazyContextListBinding::ThisType, &ContextListProviderBinding::ThisType,
              &VirtualLayoutOnCameraBinding::ThisType, &GlobalMapItemsController::ThisType})
            if (isMain && type.Is(*list)) return Wanted::List;
        // Some paths need a list because of a setting and not because of the type: a trigger that
        // reacts to changes of a collection, and a question whether a list is empty.
        const auto* trigger = dynamic_cast<const TriggerBinding*>(&binding);
        const auto* question = dynamic_cast<const BooleanQuestion*>(&owner);
        return type.Is(MultiContextListBinding::ThisType) || (trigger && trigger->OnCollectionChange) ||
                       (question && question->CheckType == BooleanQuestion::CheckTypes::EmptyList)
                   ? Wanted::List
                   : Wanted::Value;
    }

    /// Returns the context where the path begins, like `BaseBinding`. Writes the steps of the path to `steps`. The
    /// steps of `BindingMasterPath` components come first.
    static const Found* Start(const BindingPath& path, const Place& place, std::vector<PathStep>& steps) {
        const auto own = path.Steps();
        steps.assign(own.begin(), own.end());
        // The depth is the number of contexts to pass over. With depth 0 the nearest context is
        // the start. With depth 1 it is the next one above that, and `passed` is then 2. A
        // negative depth counts as 0.
        const int32_t depth = std::max(path.Depth(), 0);
        const auto ignore = place.node->Get<IgnoreMasterPath>();
        int32_t ignored = ignore ? ignore->IgnoreCount : 0;
        int32_t passed = 0;
        const Found* start = nullptr;
        for (const auto* at = &place; at && passed <= depth; at = at->above) {
            if (at->context) {
                start = &*at->context;
                ++passed;
            }
            // Master paths count only between the last context that is passed over and the start.
            // `ignored` goes down just at places that have a master path, so the nearest ones are
            // left out first.
            if (!at->master || ignored-- > 0 || passed != depth) continue;
            const auto names = at->master->Steps();
            // Goes to the front, because an outer master path comes before an inner one. With "A"
            // outside, "B" inside and the own path "C", the steps are A, B, C.
            steps.insert(steps.begin(), names.begin(), names.end());
        }
        // `passed` is greater than the depth only if enough contexts were found. `MaxDepth` means
        // the outermost context, so there the last one found is right however many there were.
        return passed > depth || depth == BindingPath::MaxDepth ? start : nullptr;
    }

    // Goes through the steps of a path from its start and checks that the target is of the wanted
    // kind. On a mistake it reports it and returns an empty `Found`, so callers check `type`
    // before they use the result.
    Found Follow(const Component& binding, const BindingPath& path, Wanted wanted, const Place& place) {
        const auto wrong = [&](const String& what) {
            Mistake(place, binding, path.Text.View(),
                    Format("{0} for '{1}' of {2}", what, path.Text, binding.GetType().Name()));
            return Found();
        };
        std::vector<PathStep> steps;
        const auto* start = Start(path, place, steps);
        if (!start) return wrong("there is no context");
        if (!start->type) return {};  // already reported
        auto at = *start;
        for (const auto& step : steps) {
            const auto before = at;
            if (!before.type) return wrong("nobody tells the type of what it leads through");
            // An index leads to an element of the list. The table tells only the declared type of
            // the elements, so the result isn't exact, and no member led to it.
            if (step.Index >= 0 && before.type->Is(ContextListBase::ThisType)) {
                at = {before.type->element};
                continue;
            }
            at = Into(before, step.Name);
            if (!at.member) return wrong(Format("{0} has no {1}", before.type->Name(), step.Name));
            // The last step keeps the type of the member itself, so that the checks below can tell
            // a property from a context. Earlier steps must lead further, so a property or a
            // variable context is replaced by the type of what it holds.
            if (&step == &steps.back()) break;
            if (at.member->kind == MemberKind::Method) return wrong(Format("{0} is a method", step.Name));
            if (at.type->Is(PropertyBase::ThisType) || at.type->Is(VariableContextBase::ThisType))
                at.type = at.type->element;
        }
        const bool isMethod = at.member && at.member->kind == MemberKind::Method;
        const bool isContext = !isMethod && at.type && at.type->Is(Context::ThisType);
        // Lists are contexts as well. So a list also fails where a value is wanted, and passes
        // where a context is.
        const bool isList =
            isContext && (at.type->Is(ContextListBase::ThisType) || at.type->Is(ObservableSetBase::ThisType));
        switch (wanted) {
        case Wanted::Command:
            if (!isMethod) return wrong("there is no method");
            if (!Fits(binding, place, at.member->parameters)) return wrong("the method takes other arguments");
            break;
        case Wanted::List:
            if (!isList || !at.type->element) return wrong("there is no list");
            break;
        case Wanted::Context:
            if (!isContext) return wrong("there is no context");
            break;
        case Wanted::Value:
            if (isMethod || isContext) return wrong("there is no property");
            break;
        }
        return at;
    }

    /// Returns true if a binding can use values of this type. Otherwise, the binding would do nothing without an error.
    static bool Reads(const Component& binding, const Object& owner, const TypeInfo& found) {
        const auto* value = found.Is(PropertyBase::ThisType) ? found.element : &found;
        if (!value) return true;  // This property only raises an event.
        // Relies on the order of `TypeKind`: each kind up to `Double` counts as a number. A new
        // kind has to be placed with this in mind. `Fits` uses the same rule.
        const bool isNumber = value->kind <= TypeKind::Double || value->kind == TypeKind::Enum;
        if (const auto* question = dynamic_cast<const BooleanQuestion*>(&owner)) {
            // Each kind of question reads one kind of value: a bool, a text, or for the remaining
            // kinds a number. Questions about an empty list don't come here, because their path
            // needs a list.
            if (question->CheckType == BooleanQuestion::CheckTypes::Boolean) return value == &BoolType;
            return question->CheckType == BooleanQuestion::CheckTypes::Empty ? value == &StringType : isNumber;
        }
        const auto& type = binding.GetType();
        // A binding with `Values` but no `Keys` uses the value as an index, so it needs an int or
        // a bool. With `Keys`, this limit doesn't apply.
        if (type.FindMember("Values") && !type.FindMember("Keys")) return value == &Int32Type || value == &BoolType;
        return !type.Is(NumericBinding::ThisType) || isNumber;
    }

    /// Returns the member with this name. If the context can have a derived type, searches the derived types too.
    Found Into(const Found& from, const String& name) {
        // If the declared type lacks the member and the object may be of a derived type, the
        // derived types are searched. All their members with this name count as used, because any
        // of these types can be there at run time. The last one found gives the type for the next
        // step.
        const auto* member = from.type->FindMember(name.View());
        if (!member && !from.isExact)
            for (const auto* type : Registered<TypeInfo>())
                if (type->Is(*from.type))
                    if (const auto* found = type->FindMember(name.View())) seen.insert(member = found);
        if (!member) return {};
        seen.insert(member);
        return {member->type, false, member};
    }

    bool Fits(const Component& binding, const Place& place, std::span<const TypeInfo* const> parameters) {
        // The type of the argument that the binding passes. It stays null for a plain command, and
        // the method must then have no parameters.
        const TypeInfo* argument = nullptr;
        const auto& type = binding.GetType();
        if (type.Is(BoolArgOnClickBinding::ThisType) || type.Is(WizardInvokeOnStepClient::ThisType)) {
            argument = &BoolType;
        } else if (type.Is(IntArgOnClickBinding::ThisType)) {
            argument = &Int32Type;
        } else if (const auto* click = dynamic_cast<const PropertyArgOnClickBinding*>(&binding)) {
            const auto found = Follow(binding, click->ArgPath, Wanted::Value, place);
            if (!found.type) return true;  // already reported
            argument = found.type->Is(PropertyBase::ThisType) ? found.type->element : found.type;
        }
        if (!argument) return parameters.empty();
        const auto isNumber = [](const TypeInfo& each) {
            return each.kind <= TypeKind::Double || each.kind == TypeKind::Enum;
        };
        // The types must be the same, except that numbers and enums fit each other. For example, a
        // binding with an int argument can call a method that takes an enum.
        return parameters.size() == 1 &&
               (parameters[0] == argument || (isNumber(*parameters[0]) && isNumber(*argument)));
    }

    void Mistake(const Place& place, const Component& component, std::string_view text, const String& what) {
        // The file and line come first, so the sorted set lists the mistakes of a file together.
        const auto where = _texts.Find(place.file, *place.node, component.GetType().Name(), text);
        mistakes.insert(where + ": " + std::string(place.node->Path().View()) + ": " + std::string(what.View()));
    }

    std::unordered_map<const Object*, String> _files;
    Texts _texts;
};

/// The members of contexts that no template uses. The map has a list for each source folder. A member can have a reason
/// why it must stay, such as "HelpContext.Rows: ...".
class Unseen {
public:
    std::map<std::string, std::map<std::string, std::string>> folders;

    // Collects what `seen` lacks. The index operator alone adds the member, with an empty reason,
    // so both constructors give maps that can be compared by name.
    explicit Unseen(const std::set<const MemberInfo*>& seen) {
        for (const auto& [type, folder] : Sources())
            for (const auto& member : type->members)
                if (!seen.contains(&member) && IsForScreens(member))
                    folders[folder][std::string(type->name) + "." + member.name +
                                    (member.kind == MemberKind::Method ? "()" : "")];
    }
    // Reads the list. If the file doesn't exist, there are no lines and the result is empty.
    Unseen() {
        std::ifstream file(UnseenFile);
        std::string folder;
        for (std::string line; std::getline(file, line);) {
            if (line.starts_with("[")) folder = line.substr(1, line.find(']') - 1);
            if (line.empty() || line[0] == '#' || line[0] == '[') continue;
            // Without a reason `find` gives `npos`, and `min` turns it into the end of the line,
            // so `substr` gives an empty reason. Otherwise the reason keeps its colon:
            // "HelpContext.Rows: old" is split into "HelpContext.Rows" and ": old". `Write` can
            // then put both together again unchanged.
            const auto colon = std::min(line.find(": "), line.size());
            auto& reason = folders[folder][line.substr(0, colon)];
            if (reason.empty()) reason = line.substr(colon);  // A merge can leave the line twice.
        }
    }
    void Write() const {
        std::ofstream file(UnseenFile);
        file << "# Members of contexts that no template uses. Use the member in a template, or delete it. If it has to "
                "stay, write the\n# reason behind a colon.\n";
        for (const auto& [folder, members] : folders) {
            // A folder can lose all its members when the list is shortened, or be added empty by a
            // lookup. It then gets no heading.
            if (members.empty()) continue;
            file << "\n[" << folder << "]\n";
            for (const auto& [name, reason] : members) file << name << reason << "\n";
        }
    }

private:
    /// Returns true if a template must use this member. Members that are contexts don't count, because templates use
    /// the members of these contexts. Lists do count.
    static bool IsForScreens(const MemberInfo& member) {
        return member.name && (member.kind == MemberKind::Method || !member.type->Is(Context::ThisType) ||
                               member.type->Is(ContextListBase::ThisType));
    }
    // Maps each context type to its source folder. The type tables don't contain the folder, so
    // the sources are searched for lines that begin with the macro. An indented macro isn't found.
    // "VANTREL_TYPE(HelpContext, ..." in `src/screens/help` gives "HelpContext" and the folder
    // "screens/help".
    static std::map<const TypeInfo*, std::string> Sources() {
        std::map<const TypeInfo*, std::string> sources;
        for (const char* layer : {"src/screens", "src/viewmodel"})
            for (const auto& entry : std::filesystem::recursive_directory_iterator(layer)) {
                if (entry.path().extension() != ".cpp") continue;
                std::ifstream file(entry.path());
                for (std::string line; std::getline(file, line);) {
                    if (!line.starts_with("VANTREL_TYPE(")) continue;
                    const auto start = line.find('(') + 1;
                    const auto name = line.substr(start, line.find(',') - start);
                    const auto* type = Types::Find(name);
                    if (type && type->Is(Context::ThisType))
                        sources[type] = entry.path().parent_path().lexically_relative("src").string();
                }
            }
        return sources;
    }
};

class BindingsTest : public EngineFixture {
protected:
    BindingsTest() {
        // `Walk::TabOf` creates real contexts, so services, settings and texts are set up before
        // the walk. The destructor takes them down in the opposite order.
        Locator::Initialize();
        SignInResultDto result;
        result.SignInParameters = List<String>::New();
        AppModel::Settings().SetFeatures(New<FeatureSettings>(result));
        const auto english = New<LocalizerWrapper>(Culture::Of("en-US"));
        english->Init("en");
        Localizer::Init(english);
    }
    ~BindingsTest() override {
        Localizer::Init(nullptr);
        AppModel::Reset();
        Locator::Reset();
    }

    /// Checks the templates of all screens, popups and scenes.
    static void Go(Walk& walk) {
        for (const char* folder : {"Templates", "Scenes"})
            for (const auto& entry : std::filesystem::recursive_directory_iterator(Resources / folder)) {
                if (entry.path().extension() != ".yaml") continue;
                // The store knows resources by their path without the extension, such as
                // "Templates/Units/Losses".
                const String name = entry.path().lexically_relative(Resources).replace_extension().string();
                if (std::string_view(folder) == "Templates") {
                    walk.Template(name, *BuiltIn::Load<SceneNode>(name));
                } else {
                    // A scene can have several top nodes. Each of them is walked by itself, under
                    // the name of the scene.
                    const auto scene = BuiltIn::Store()->MakeScene(*BuiltIn::Store()->Read(name, SceneNode::ThisType));
                    for (const auto& node : scene) walk.Template(name, *node);
                }
            }
    }

    /// Checks that the nodes in the list of known layout faults still exist.
    static void CheckLooks(const std::set<std::string>& paths) {
        std::ifstream file("tests/data/looks.txt");
        for (std::string line; std::getline(file, line);) {
            // The path stands between ": " and the two spaces before "#". Anything after that is a
            // remark.
            auto path = line.substr(line.find(": ") + 2);
            path = path.substr(0, path.find("  #"));
            // The list names nodes as they are in the running game, below a layer of the main
            // scene. The walk begins with the screen itself, so the layer is cut off before the
            // comparison.
            for (const std::string layer : {"MainScene/UI/LayerForms/", "MainScene/UI/LayerPopups/"})
                if (path.starts_with(layer)) path = path.substr(layer.size());
            EXPECT_TRUE(paths.contains(path)) << "No template has the node of this line in looks.txt: " << line;
        }
    }
};

TEST_F(BindingsTest, TemplatesNameOnlyWhatTheirContextsHave) {
    Walk walk;
    Go(walk);
    for (const auto& mistake : walk.mistakes) ADD_FAILURE() << mistake;
    CheckLooks(walk.paths);

    const Unseen unseen(walk.seen);
    Unseen listed;
    // Without a list the current state becomes the list, and the comparisons below then find no
    // difference.
    if (!std::filesystem::exists(UnseenFile)) {
        unseen.Write();
        listed = unseen;
    }
    // This direction finds members that became unused and aren't in the list yet. The loop below
    // finds the opposite: entries that a template uses now or that no longer exist.
    for (const auto& [folder, members] : unseen.folders)
        for (const auto& [name, none] : members)
            EXPECT_TRUE(listed.folders[folder].contains(name))
                << name
                << " isn't used by any template. Use it, or remove it from the type table. If it must stay, write the "
                   "reason into "
                << UnseenFile;
    bool isShorter = false;
    for (auto& [folder, members] : listed.folders)
        std::erase_if(members, [&](const auto& member) {
            const auto found = unseen.folders.find(folder);
            const bool isGone = found == unseen.folders.end() || !found->second.contains(member.first);
            // Collects over all entries with `|=`, so a later entry that stays doesn't clear the
            // flag.
            isShorter |= isGone;
            return isGone;
        });
    // The file changes only when the variable is set, and the test then passes with the shortened
    // list. The reasons of the remaining members are kept, because `listed` is written and not
    // `unseen`.
    if (isShorter && std::getenv("VANTREL_SHORTEN"))
        listed.Write();
    else
        EXPECT_FALSE(isShorter)
            << "The list contains members that are used now. Shorten it: VANTREL_SHORTEN=1 ./test data 'Bindings*'";
}

}
}
