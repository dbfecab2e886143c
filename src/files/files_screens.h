#pragma once

// The screens of files, storage and codes. The program calls it once, before anybody signs in.
namespace files_screens {

void prepare();

}  // namespace files_screens
