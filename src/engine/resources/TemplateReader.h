#pragma once

#include <string>
#include <vector>

#include "base/List.h"
#include "engine/EngineAsset.h"
#include "engine/nodes/SceneNode.h"

namespace YAML {
class Node;
}

namespace vantrel {

class ResourceStore;

/// Creates nodes and assets from YAML text. Collects mistakes with their file, line, node and field. After a mistake,
/// it still creates everything else.
class TemplateReader {
public:
    /// Reads the YAML text of a template. Throws if the text isn't valid YAML. The message contains file and line.
    /// Thread-safe.
    static Ref<Object> Parse(const String& file, const std::string& text);

    /// Returns the class of the asset that the parsed text describes. Returns null if it describes a node.
    static const TypeInfo* AssetClass(const Object& parsed);

    /// `file` is the path of the YAML file. Assets, and root nodes without a name, get the name of the file.
    TemplateReader(const String& file, ResourceStore& store);
    ~TemplateReader();

    /// Creates the nodes of a template, calls `onCreated` with the root node, and then sets the fields. Setting them
    /// can load other templates that refer back to this one. So `onCreated` should store the node where they find it.
    Ref<SceneNode> ReadNode(const Object& parsed, const Action<const Ref<SceneNode>&>& onCreated);
    List<Ref<SceneNode>> ReadNodes(const Object& parsed);
    Ref<EngineAsset> ReadAsset(const Object& parsed, const TypeInfo& type);

    const std::vector<String>& Mistakes() const noexcept { return _mistakes; }

private:
    /// A component or an asset whose fields will be set after all nodes were created.
    struct PendingFields {
        Ref<Object> owner;
        SceneNode* node;
        std::string ownerName;  // as written in the template, for example "Text#2"
        size_t textIndex;       // index in `_pendingTexts`
        std::string onlyField;  // the name of the only field to set, or empty if the text contains names and values
    };

    /// The number of nodes in a tree and the number of its levels.
    struct TemplateSize {
        int32_t Nodes = 1, Levels = 1;
        static TemplateSize Of(const SceneNode& node);
    };

    /// Throws if the template becomes too large when nodes of the size `added` are added below `parent`.
    void CheckSize(const YAML::Node& at, const TemplateSize& added, const SceneNode* parent);
    Ref<SceneNode> MakeNode(const YAML::Node& text, SceneNode* parent);
    void FillNode(const YAML::Node& text, SceneNode& node, bool isCopy);
    void MakeChildren(const YAML::Node& text, SceneNode& node, bool isCopy);
    Link<Component> MakeComponent(const YAML::Node& at, std::string_view name, SceneNode& node);
    void AddSize(const YAML::Node& at, const YAML::Node& size, SceneNode& node);
    /// Stores fields that `SetAllFields` will set. `text` usually contains names and values of fields. If `onlyField`
    /// isn't empty, `text` is only the value of this field. Fields can refer to nodes that don't exist yet, so they are
    /// set after all nodes were created. Messages about mistakes contain `ownerName`.
    void SetLater(const Ref<Object>& owner, SceneNode* node, std::string_view ownerName, const YAML::Node& text,
                  std::string_view onlyField = {});
    void SetAllFields();
    void SetField(const PendingFields& owner, const std::string& name, const YAML::Node& at, const YAML::Node& value);
    bool ReadValue(const YAML::Node& text, const TypeInfo& type, void* to);
    bool ReadLink(const YAML::Node& text, const TypeInfo& type, void* to);
    bool ReadNamed(const TypeInfo& type, const std::string& name, void* to);
    bool ReadStruct(const YAML::Node& text, const TypeInfo& type, void* to);
    bool ReadRecord(const YAML::Node& text, const TypeInfo& type, void* to);
    bool ReadList(const YAML::Node& text, const TypeInfo& type, void* to);
    bool ReadDictionary(const YAML::Node& text, const TypeInfo& type, void* to);
    bool ReadMembers(const YAML::Node& text, const TypeInfo& type, void* to);
    bool ReadCalls(const YAML::Node& text, void* to);
    bool ReadCall(const YAML::Node& text, void* to);
    SceneNode* FindNode(std::string_view path) const;
    Component* FindComponent(std::string_view path, const TypeInfo* type) const;
    /// Adds a mistake to the list of mistakes. Always returns false, so that the caller can return the result.
    bool ReportMistake(const YAML::Node& at, std::string_view what);

    const String _file;
    ResourceStore& _store;
    std::vector<PendingFields> _pending;
    std::vector<YAML::Node> _pendingTexts;
    std::vector<String> _mistakes;
    int32_t _nodes = 0;  // the number of nodes created so far
    // The current place in the template. It is needed for relative paths and for the messages about mistakes.
    const SceneNode* _node = nullptr;
    std::string _currentField;
};

}
