import { publish } from '../core/publish.ts'
import { moveMembers } from '../core/publishedMethods.ts'
import { facebook, facebookTab } from './facebook.ts'
import { socialFeeds } from './socialHelper.ts'
import { twitter, twitterTab } from './twitter.ts'

/** What patches find of the social feeds on the page. */
export function publishNames(): void {
  publish({ SocialHtmlHelper: socialFeeds, FacebookTabHelper: facebookTab, TwitterHelper: twitterTab })
  moveMembers(socialFeeds, socialFeeds, {
    _months: 'months',
    GenerateHeaderHtml: 'masthead',
    GenerateHeaderInnerHtml: 'mastheadContent',
    GenerateStatisticsHtml: 'statistics',
    GenerateStatisticHtml: 'statistic',
    GenerateFollowButtonHtml: 'followButton',
  })
  moveMembers(facebookTab, facebookTab, { GetHeaderData: 'masthead' })
  moveMembers(twitterTab, twitterTab, { GetHeaderData: 'masthead' })
  publish(facebook, [], {
    createFacebookLikerPanel: 'describe',
    getFacebookPost: 'fetch',
    jsonFacebookUserInfo: 'pages',
    jsonFacebookPosts: 'feeds',
    fb_post_like: 'openPage',
    FB_likeButtonID: 'tappedButton',
  })
  publish(twitter, [], {
    createTwitterLikerPanel: 'describe',
    getTweets: 'fetch',
    jsonTweeterUserInfo: 'users',
    jsonTweeterPosts: 'timelines',
    twt_post_follow: 'openProfile',
    TWT_likeButtonID: 'tappedButton',
    find_protocol_source: 'addressAt',
  })
}
