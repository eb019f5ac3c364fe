import { publish } from '../../core/publish.ts'
import { addOlderNames, moveMethods } from '../../core/publishedMethods.ts'
import { accountDetails, UserDetailWidget } from './detailsForm.ts'
import { pastActions } from './pastActions.ts'
import { singlePages } from './singlePages.ts'
import { account, UserAccount } from './userAccount.ts'

export function publishNames(): void {
  addOlderNames(UserDetailWidget, {
    _submitUserDetails: 'submit',
    _validateAccountForm: 'isValid',
    _forgottenPassword: 'forgottenPassword',
    _checkPass: 'markPasswords',
    _logoutUser: 'logOut',
  })
  moveMethods(UserAccount, {
    _setupAccountsPage: 'showPages',
    _openTab: 'openLast',
    _logoutUser: 'logOut',
  })
  publish(account, [], {
    createUserAccount: 'open',
    account_page: 'opened',
    account_loyalty_panel: 'loyaltyPanel',
  })
  publish(accountDetails)
  publish(pastActions)
  publish(singlePages)
}
