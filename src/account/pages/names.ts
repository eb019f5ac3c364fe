import { publish } from '../../core/publish.ts'
import { addOlderNames } from '../../core/publishedMethods.ts'
import { accountDetails, UserDetailWidget } from './detailsForm.ts'
import { pastActions } from './pastActions.ts'
import { singlePages } from './singlePages.ts'
import { account } from './userAccount.ts'

export function publishNames(): void {
  addOlderNames(UserDetailWidget, {
    _submitUserDetails: 'submit',
    _validateAccountForm: 'isValid',
    _forgottenPassword: 'forgottenPassword',
    _checkPass: 'markPasswords',
    _logoutUser: 'logOut',
  })
  publish(account)
  publish(accountDetails)
  publish(pastActions)
  publish(singlePages)
}
