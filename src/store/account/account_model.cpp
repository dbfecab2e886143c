#include "store/account/account_model.h"

#include "directory/contact_info.h"
#include "directory/custom_group.h"
#include "directory/department.h"
#include "directory/domain.h"
#include "directory/domain_group.h"
#include "directory/my_group.h"
#include "directory/person.h"
#include "store/account/mobile_privilege.h"
#include "store/account/system_setting.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_background.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/map_info.h"
#include "store/conversations/message_no_hint.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/public_group_chat_detail.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_ad_msg.h"
#include "store/feed/dong_tai_comment.h"
#include "store/feed/dong_tai_source.h"
#include "store/feed/dongtai_cover.h"
#include "store/feed/message_list.h"
#include "store/feed/un_recv_dong_tai_list.h"
#include "store/items/affiche.h"
#include "store/items/broad_cast.h"
#include "store/items/mail_chat.h"
#include "store/items/oa_msg.h"
#include "store/items/service_chat.h"
#include "store/items/service_msg.h"
#include "store/items/service_single_img_msg.h"
#include "store/items/sys_chat.h"
#include "store/items/validation_chat_detail.h"
#include "store/receiving/read_report.h"
#include "store/receiving/un_recv_message_list.h"
#include "transfer/file_translation.h"

const objects::Model& accountModel() {
  // BaseChat stays first: other tools that read the file know it as entity 1.
  return objects::Model::of<BaseChat, SingleChat, SingleChatDetail, GroupChat, GroupChatDetail,
                            PublicGroupChat, PublicGroupChatDetail, MailChat, ServiceChat, SysChat, BroadCast,
                            OAMsg, Affiche, ValidationChatDetail, RecentChat, ServiceMsg, ServiceSingleImgMsg,
                            UnRecvMessageList, MessageNoHint, MapInfo, ChatBackground, SystemSetting,
                            MobilePrivilege, FileTranslation, Person, ContactInfo, Department, Domain,
                            DomainGroup, CustomGroup, MyGroup, DongTai, DongTaiComment, DongTaiSource,
                            MessageList, UnRecvDongTaiList, DongTaiAdMsg, DongtaiCover, ReadReport>();
}
