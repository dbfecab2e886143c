#include "transfer/records/attach_info_vo.h"

#include "platform/objects/save_context.h"
#include "transfer/file_translation.h"

FileTranslation* AttachInfoVo::persistentInContext(SaveContext& save) const {
  auto* file = save.create<FileTranslation>();
  file->setFileId(attachId);
  file->setName(attachNameInServer);
  file->setSize(attachSize);
  file->setFilePath("");
  file->setType("");
  return file;
}
