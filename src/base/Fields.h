#pragma once

#include <cmath>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <variant>

#include "base/TextTools.h"
#include "base/Xml.h"

namespace tilvora {

/// Where one field of a record stands in its XML: a child, a child of a child ("Settings/Email") or, with "@", an
/// attribute, also of a child ("Owner/@Id"). One table serves reader and writer:
///
///     constexpr Field<UserProduct> FIELDS[] = {{"ProductID", &UserProduct::id}, {"ProductName", &UserProduct::name}};
///     UserProduct product = readFields(xml, FIELDS);
template <class Record>
struct Field {
    using Member = std::variant<std::string Record::*, int32_t Record::*, uint32_t Record::*, double Record::*,
                                bool Record::*, int64_t Record::*>;
    std::string_view path;
    Member member;
};

namespace detail {
inline void read(const std::string& text, std::string& value) {
    value = text;
}
inline void read(const std::string& text, int32_t& value) {
    value = toInt(text);
}
inline void read(const std::string& text, uint32_t& value) {
    value = toUint(text);
}
inline void read(const std::string& text, double& value) {
    value = toReal(text);
}
inline void read(const std::string& text, bool& value) {
    value = toFlag(text);
}
inline void read(const std::string& text, int64_t& value) {
    const double number = toReal(text);
    value = std::abs(number) < 0x1p63 ? static_cast<int64_t>(number) : 0;
}

inline std::string textAt(const Xml& xml, std::string_view path) {
    const size_t mark = path.find('@');
    if (mark == std::string_view::npos) return xml.child(path).text();
    return (mark == 0 ? xml : xml.child(path.substr(0, mark - 1))).attribute(path.substr(mark + 1));
}

enum class Missing { ReadsAsNothing, KeepsWhatIsThere };

template <class Record>
void readFields(const Xml& xml, std::span<const Field<Record>> fields, Record& record, Missing missing) {
    for (const Field<Record>& field : fields) {
        const std::string text = textAt(xml, field.path);
        if (text.empty() && missing == Missing::KeepsWhatIsThere) continue;
        std::visit([&](auto member) { read(text, record.*member); }, field.member);
    }
}
}  // namespace detail

/// Missing fields read as "", 0 and false.
template <class Record>
void readFields(const Xml& xml, std::span<const Field<Record>> fields, Record& record) {
    detail::readFields(xml, fields, record, detail::Missing::ReadsAsNothing);
}

/// Missing and empty fields keep what the record holds: its defaults.
template <class Record, size_t Count>
void readGivenFields(const Xml& xml, const Field<Record> (&fields)[Count], Record& record) {
    detail::readFields(xml, std::span<const Field<Record>>(fields), record, detail::Missing::KeepsWhatIsThere);
}

template <class Record, size_t Count>
Record readFields(const Xml& xml, const Field<Record> (&fields)[Count]) {
    Record record;
    readFields(xml, std::span<const Field<Record>>(fields), record);
    return record;
}

/// Adds the fields to an element in the order of the table; a path of two names opens the first one when it is not
/// there. Texts lose the white space at their ends, as they would when they are read.
template <class Record, size_t Count>
void writeFields(Xml xml, const Record& record, const Field<Record> (&fields)[Count]) {
    for (const Field<Record>& field : fields) {
        const std::string text = std::visit([&](auto member) { return toText(record.*member); }, field.member);
        Xml parent = xml;
        std::string_view name = field.path;
        if (const size_t slash = name.find('/'); slash != std::string_view::npos) {
            parent = xml.child(name.substr(0, slash));
            if (!parent) parent = xml.add(name.substr(0, slash));
            name.remove_prefix(slash + 1);
        }
        if (name.starts_with('@')) {
            parent.set(name.substr(1), text);
        } else {
            parent.addText(name, trimWhite(text));
        }
    }
}

}  // namespace tilvora
