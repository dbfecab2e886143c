#pragma once

// The picture that explains the contacts tab, once for each installation.
namespace contacts_guide {

inline constexpr char kShownKey[] = "contactFirstClick";

void showOnce();

}  // namespace contacts_guide
