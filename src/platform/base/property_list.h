#pragma once

#include <optional>
#include <QByteArray>
#include <QString>
#include <QVariant>

// Property lists: trees of maps, lists, texts, bytes, dates, whole numbers, doubles and booleans, kept in the
// usual binary form. Any thread.
namespace property_list {

// Entries of another type, and invalid ones, are left out.
QByteArray encode(const QVariant& value);
// Whole numbers come back as qlonglong. None when the bytes are no property list; the XML form is read too.
std::optional<QVariant> decode(const QByteArray& data);

// None when the file is missing or damaged.
std::optional<QVariant> readFile(const QString& path);
bool writeFile(const QString& path, const QVariant& value);

}  // namespace property_list
