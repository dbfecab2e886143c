#pragma once

#include "platform/objects/entity.h"

// Everything that an account's store keeps. A new entity joins the end of the list in account_model.cpp.
const objects::Model& accountModel();
