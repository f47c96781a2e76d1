#include "extras/authoring/Replicator.h"

#include <typeinfo>
#include <unordered_map>

#include "base/Clone.h"
#include "base/Exception.h"
#include "base/Register.h"
#include "base/Value.h"
#include "base/text/Format.h"
#include "engine/math/Color.h"
#include "engine/nodes/NodeEvent.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/TextValue.h"
#include "engine/resources/BuiltIn.h"

namespace vantrel {

VANTREL_TYPE(Override, Object, FIELD(Path), FIELD(Component), FIELD(Values))
VANTREL_TYPE(Replication, Object, FIELD(Source), FIELD(Target), FIELD(Overrides))
VANTREL_TYPE(Replicator, Component, FIELD(Replications))

namespace {

/// Calls `visit` for each field that templates can set, with a pointer to its value.
template <class Visit>
void EachField(const Component& component, const Visit& visit) {
    for (const auto* type = &component.GetType(); type; type = type->base)
        for (const auto& member : type->members)
            if (member.IsStored() && !member.json.empty())
                visit(member, const_cast<std::byte*>(reinterpret_cast<const std::byte*>(&component)) + member.offset);
}

/// Returns true if a value of this type can refer to a node, a component or another object.
bool CanRefer(const TypeInfo& type) {
    if (type.refer || type.IsReference()) return true;
    if (type.element) return CanRefer(*type.element);
    return std::ranges::any_of(type.members, [](const auto& member) { return CanRefer(*member.type); });
}

/// Reads a value from a text such as "5", "#ff0000ff" or "[1, 2, 3]".
bool ReadField(const TypeInfo& type, const String& text, void* to) {
    if (ReadText(type, text, to)) return true;
    // A reference is written as the path of a resource.
    if (type.refer) return type.refer(to, BuiltIn::Store()->Load(text, *type.element).Get());
    if (type.kind != TypeKind::Struct) return false;
    const auto read = [to](const MemberInfo& member, const String& part) {
        return ReadField(*member.type, part, static_cast<std::byte*>(to) + member.offset);
    };
    // A structure with a single member is written without brackets, like this member.
    if (type.members.size() == 1) return read(type.members[0], text);
    if (!text.StartsWith("[") || !text.EndsWith("]")) return false;
    const auto parts = text.Substring(1, text.ViewOrEmpty().size() - 2).Split(", ");
    if (parts.Count() != static_cast<int32_t>(type.members.size())) return false;
    for (int32_t i = 0; i < parts.Count(); ++i)
        if (!read(type.members[i], parts[i])) return false;
    return true;
}

/// Writes a value as a text that `ReadField` can read. Returns null if the value has no simple text.
String WriteField(const TypeInfo& type, const void* at) {
    if (&type == &Color::ThisType) {
        const auto& color = *static_cast<const Color*>(at);
        String text = "#";
        for (const float part : {color.r, color.g, color.b, color.a})
            text += Format("{0:X2}", static_cast<int32_t>(part * 255 + 0.5f));
        return text;
    }
    if (type.kind == TypeKind::Bool) return *static_cast<const bool*>(at) ? "true" : "false";
    const bool isNumberOrText = type.kind <= TypeKind::String;  // `TypeKind` lists these kinds first
    if (isNumberOrText || type.kind == TypeKind::Enum) return Value::Copy(type, at).ToString();
    // References, lists and similar values have no simple text.
    if (type.refer || type.kind != TypeKind::Struct || type.members.empty()) return nullptr;
    auto parts = List<String>::New();  // creates a text such as "[1, 2, 3]"
    for (const auto& member : type.members) {
        parts.Add(WriteField(*member.type, static_cast<const std::byte*>(at) + member.offset));
        if (parts.Last().IsNull()) return nullptr;
    }
    return parts.Count() == 1 ? parts[0] : "[" + String::Join(", ", parts) + "]";
}

/// Gives `node` the position and the size of `other`.
void PlaceLike(const SceneNode& node, const SceneNode& other) {
    auto& target = *node.Transform();
    const auto& source = *other.Transform();
    // A `RectTransform` has other fields than a `Transform`, so copy nothing if the types differ.
    if (typeid(target) != typeid(source)) return;
    EachField(source, [&](const MemberInfo& member, const void* at) {
        CloneValue(*member.type, at, reinterpret_cast<std::byte*>(&target) + member.offset);
    });
    // Setting the fields directly doesn't move the node. This notice makes its components compute the new position.
    node.Notify(NodeNotice::Animated);
}

/// Returns one of the components with exactly this type. `nth` starts at 0.
Link<Component> FindOf(const SceneNode& node, const std::type_info& type, int32_t nth) {
    for (const auto& component : node.GetAll<Component>())
        if (typeid(*component) == type && nth-- == 0) return component;
    return nullptr;
}

/// Rules for `CloneValue`, used when the node `to` replaces the node `from`. If a value refers to a part of `from`, its
/// copy refers to the corresponding part of `to`.
struct Counterparts final : CloneRules {
    // The keys are parts of `from`, the values are the corresponding parts of `to`.
    std::unordered_map<const Object*, const Object*> parts;

    Counterparts(const SceneNode& from, const SceneNode& to) { Add(from, to); }

    void Add(const SceneNode& from, const SceneNode& to) {
        parts[&from] = &to;
        std::unordered_map<const std::type_info*, int32_t> counts;
        for (const auto& component : from.GetAll<Component>()) {
            const auto& type = typeid(*component);
            if (const auto part = FindOf(to, type, counts[&type]++)) parts[component.Get()] = part.Get();
        }
        for (int32_t i = 0; i < std::min(from.ChildCount(), to.ChildCount()); ++i) Add(*from.Child(i), *to.Child(i));
    }
    const Object* Instead(const Object& original) const override {
        if (const auto found = parts.find(&original); found != parts.end()) return found->second;
        // Keep references to all other objects, except for a `MethodCall`. It calls a method of its `Target`, which can
        // be a part of `from`. Null means that the `MethodCall` is copied too. Its `Target` is then replaced.
        return dynamic_cast<const MethodCall*>(&original) ? nullptr : &original;
    }
};

}

/// `node` is the top node of the copy. `Path` leads from there to the changed node.
void Override::Apply(Link<SceneNode> node) const {
    if (Path)
        for (const int32_t index : Path) node = node->Child(index);
    // Without a component, the values belong to the node itself.
    if (String::IsNullOrEmpty(Component)) {
        bool active = true;
        int32_t layer = 0;
        const auto readIfSet = [&](const char* name, const TypeInfo& type, void* to) {
            const auto* text = Values.Find(name);
            if (text && !ReadText(type, *text, to))
                throw InvalidOperationException(Format("{0} can't be '{1}'", name, *text));
            return text != nullptr;
        };
        if (readIfSet("Layer", Int32Type, &layer)) node->SetLayer(layer);
        if (readIfSet("Active", BoolType, &active)) node->SetActive(active);
        return;
    }
    const auto* type = Types::Find(Component.View());
    const auto component = node->GetAll<vantrel::Component>().FirstOrDefault(
        [type](const Link<vantrel::Component>& candidate) { return &candidate->GetType() == type; });
    if (!component) throw InvalidOperationException(Format("{0} has no {1}", node->Path(), Component));
    for (const auto& [name, text] : Values) {
        const auto* field = FindField(component->GetType(), name);
        auto* address = field ? reinterpret_cast<std::byte*>(component.Get()) + field->offset : nullptr;
        if (!field || !field->IsStored() || !ReadField(*field->type, text, address))
            throw InvalidOperationException(Format("{0}.{1} can't be '{2}'", Component, name, text));
    }
    // Components don't notice that their fields were set directly. This notice makes them update positions and layouts.
    node->Notify(NodeNotice::Animated);
}

void Replication::Apply() const {
    const auto index = Target->SiblingIndex();
    Link<SceneNode> copy;
    try {
        Source->CloneStarted(Target->Parent(), [&](const Link<SceneNode>& node) {
            copy = node;
            // `Source` can contain copies of other templates. Replace these by new copies too.
            for (const auto& nested : node->GetAllBelow<Replicator>(/*alsoInactive=*/true)) nested->Apply();
            if (Overrides)
                for (const auto& change : Overrides) change->Apply(node);
            PlaceLike(*node, *Target);
        });
    } catch (...) {
        // Don't leave an incomplete copy.
        if (copy) copy->DestroyNow();
        throw;
    }
    copy->SetSiblingIndex(index);

    // Any component below the top node can refer to parts of `Target`. Let it refer to the new copy instead.
    auto top = copy;
    while (top->Parent()) top = top->Parent();
    const Counterparts counterparts(*Target, *copy);
    for (const auto& component : top->GetAllBelow<Component>(/*alsoInactive=*/true))
        // `Target` is destroyed below, so the references of its own components don't matter.
        if (!component->Node()->IsBelow(Target))
            EachField(*component, [&](const MemberInfo& member, void* at) {
                // Copy the value onto itself. This changes only references to parts of `Target`, because `counterparts`
                // replaces them. Leave out values without references, because a copied list has a new address, and a
                // binding remembers the addresses of the paths in its list.
                if (CanRefer(*member.type)) CloneValue(*member.type, at, at, &counterparts);
            });
    Target->DestroyNow();
}

void Replicator::Apply() {
    if (const auto replications = std::exchange(Replications, nullptr))
        for (const auto& replication : replications) replication->Apply();
    // All copies have been replaced, so this component isn't needed any more.
    DestroyNow();
}

/// Compares the node `target` in a copy with the corresponding node `source` of the template, and then also their
/// children. Adds an `Override` to `to` for each node and each component whose values differ. `path` leads from the top
/// node of the copy to `target`.
static void AddOverrides(const SceneNode& source, const SceneNode& target, const List<int32_t>& path,
                         List<Ref<Override>>& to) {
    const auto add = [&](const String& component, const Dictionary<String, String>& values) {
        if (values.Count() == 0) return;
        to.Add(New<Override>());
        to.Last()->Path = path;
        to.Last()->Component = component;
        to.Last()->Values = values;
    };
    auto nodeValues = Dictionary<String, String>::New();
    if (source.IsActiveSelf() != target.IsActiveSelf())
        nodeValues.Add("Active", target.IsActiveSelf() ? "true" : "false");
    if (source.Layer() != target.Layer()) nodeValues.Add("Layer", Format("{0}", target.Layer()));
    add(nullptr, nodeValues);
    for (const auto& component : target.GetAll<Component>()) {
        const auto& type = typeid(*component);
        const auto original = FindOf(source, type, 0);
        // Skip the `Transform`, because a copy usually has another position than its template. Also skip a second
        // component of the same type. An `Override` finds a component only by its type, so it can't change the second
        // one.
        const bool isCompared = original && !component.Is<Transform>() && FindOf(target, type, 0) == component;
        if (!isCompared) continue;
        auto values = Dictionary<String, String>::New();
        EachField(*component, [&](const MemberInfo& member, const void* at) {
            const auto text = WriteField(*member.type, at);
            const auto* originalValue = reinterpret_cast<const std::byte*>(original.Get()) + member.offset;
            if (!text.IsNull() && text != WriteField(*member.type, originalValue)) values.Add(member.json, text);
        });
        add(component->GetType().name, values);
    }
    for (int32_t i = 0; i < std::min(source.ChildCount(), target.ChildCount()); ++i) {
        auto childPath = path.Clone();
        childPath.Add(i);
        AddOverrides(*source.Child(i), *target.Child(i), childPath, to);
    }
}

List<Ref<Override>> FindOverrides(const Link<SceneNode>& source, const Link<SceneNode>& target) {
    auto overrides = List<Ref<Override>>::New();
    AddOverrides(*source, *target, List<int32_t>::New(), overrides);
    return overrides;
}

/// A copy has the same hash code as its template, even if the values of its components differ.
int32_t SignatureOf(const SceneNode& node) {
    int32_t hash = 17;
    for (const auto& component : node.GetAll<Component>()) {
        // A copy may have another type of `Transform` than its template, so ignore this component.
        if (component.Is<Transform>()) continue;
        // The order of the components mustn't change the result, so multiply their hash codes. `| 1` makes each factor
        // odd, because a product of many even numbers would always become 0.
        hash *= static_cast<int32_t>(HashOf(component->GetType().Name())) | 1;
    }
    for (const auto& child : node.Children()) hash = (hash * 397) ^ SignatureOf(*child);
    return hash;
}

}
