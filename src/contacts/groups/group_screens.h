#pragma once

// Registers the pickers and the screens about groups with the router. Once, at launch.
namespace group_screens {

void prepare();

}  // namespace group_screens
