#include "store/account_model.h"

#include "directory/contact_info.h"
#include "directory/custom_group.h"
#include "directory/department.h"
#include "directory/domain.h"
#include "directory/domain_group.h"
#include "directory/my_group.h"
#include "directory/person.h"
#include "store/affiche.h"
#include "store/base_chat.h"
#include "store/broad_cast.h"
#include "store/chat_background.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_ad_msg.h"
#include "store/feed/dong_tai_comment.h"
#include "store/feed/dong_tai_source.h"
#include "store/feed/dongtai_cover.h"
#include "store/feed/message_list.h"
#include "store/feed/un_recv_dong_tai_list.h"
#include "store/group_chat.h"
#include "store/group_chat_detail.h"
#include "store/mail_chat.h"
#include "store/map_info.h"
#include "store/message_no_hint.h"
#include "store/mobile_privilege.h"
#include "store/oa_msg.h"
#include "store/public_group_chat.h"
#include "store/public_group_chat_detail.h"
#include "store/recent_chat.h"
#include "store/service_chat.h"
#include "store/service_msg.h"
#include "store/service_single_img_msg.h"
#include "store/single_chat.h"
#include "store/single_chat_detail.h"
#include "store/sys_chat.h"
#include "store/system_setting.h"
#include "store/un_recv_message_list.h"
#include "store/validation_chat_detail.h"
#include "transfer/file_translation.h"

const objects::Model& accountModel() {
  // BaseChat stays first: statements that change the file directly know it as entity 1.
  return objects::Model::of<BaseChat, SingleChat, SingleChatDetail, GroupChat, GroupChatDetail,
                            PublicGroupChat, PublicGroupChatDetail, MailChat, ServiceChat, SysChat, BroadCast,
                            OAMsg, Affiche, ValidationChatDetail, RecentChat, ServiceMsg, ServiceSingleImgMsg,
                            UnRecvMessageList, MessageNoHint, MapInfo, ChatBackground, SystemSetting,
                            MobilePrivilege, FileTranslation, Person, ContactInfo, Department, Domain,
                            DomainGroup, CustomGroup, MyGroup, DongTai, DongTaiComment, DongTaiSource,
                            MessageList, UnRecvDongTaiList, DongTaiAdMsg, DongtaiCover>();
}
