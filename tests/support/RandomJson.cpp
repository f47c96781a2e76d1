#include "support/RandomJson.h"

#include "base/Enum.h"

namespace vantrel {

std::string RandomJson::Members(const TypeInfo& type, int depth) {
    std::string text = type.base ? Members(*type.base, depth) : "";
    for (const auto& member : type.members) {
        if (member.json.empty() || !member.writable || !member.type) continue;
        // Some lists refuse two records with the same id.
        const bool isKey = std::string_view(member.name) == "Id" &&
                           (member.type->kind == TypeKind::Int32 || member.type->kind == TypeKind::Int64);
        if (!isKey && member.type->kind < TypeKind::List && Chance(20)) continue;
        const auto value = isKey ? std::to_string(++_lastId) : Value(*member.type, depth + 1);
        if (value != "null")
            text.append(text.empty() ? "" : ",").append("\"").append(member.json).append("\":") += value;
    }
    return text;
}

std::string RandomJson::Value(const TypeInfo& type, int depth) {
    constexpr int Deepest = 7;
    const auto count = [&] { return depth < 3 ? Pick(7) : Pick(3); };
    switch (type.kind) {
    case TypeKind::Bool: return Chance(50) ? "true" : "false";
    case TypeKind::Float:
    case TypeKind::Double: {
        static constexpr double Values[] = {0, 0, 1, 0.5, 25, 100, 3600, 1e5, -1, -40};
        return std::to_string(Values[Pick(std::size(Values))]);
    }
    case TypeKind::String: return "\"text\"";
    case TypeKind::Char: return "\"a\"";
    case TypeKind::Guid: return "\"6f9619ff-8b86-d011-b42d-00c04fc964ff\"";
    case TypeKind::DateTime: {
        const int64_t minutes = Pick(14 * 24 * 60) - 2 * 24 * 60;
        return std::to_string(Now.ToUnixMilliseconds() + minutes * 60'000);
    }
    case TypeKind::TimeSpan: return std::to_string(Pick(48) * TimeSpan::TicksPerHour / 4);
    case TypeKind::Enum: {
        const auto& table = type.enumTable();
        return std::to_string(
            static_cast<int64_t>(table.members[Pick(static_cast<int64_t>(table.members.size()))].value));
    }
    case TypeKind::Class: {
        if (depth > Deepest || type.isAbstract) return "null";
        return "{" + Members(type, depth) + "}";
    }
    case TypeKind::Optional: return Chance(50) ? Value(*type.element, depth) : "null";
    case TypeKind::List:
    case TypeKind::Set: {
        std::string text;
        for (int64_t left = count(); left > 0; --left) {
            const auto value = Value(*type.element, depth + 1);
            if (value != "null") text.append(text.empty() ? "" : ",") += value;
        }
        return "[" + text + "]";
    }
    case TypeKind::Dictionary: {
        std::string text;
        for (int64_t key = 0, left = count(); left > 0; --left) {
            key += 1 + Pick(3);
            const auto value = Value(*type.element, depth + 1);
            const auto id =
                type.key->kind == TypeKind::String ? "k" + std::to_string(key) : std::to_string(Ids[key % Ids.size()]);
            if (value != "null" && text.find("\"" + id + "\":") == std::string::npos)
                text.append(text.empty() ? "\"" : ",\"").append(id).append("\":") += value;
        }
        return "{" + text + "}";
    }
    case TypeKind::Int8:
    case TypeKind::UInt8: return std::to_string(Pick(100));
    case TypeKind::Struct:
    case TypeKind::Interface: return "null";
    default: return std::to_string(Chance(80) ? Ids[Pick(Ids.size())] : Pick(1000));
    }
}

}
