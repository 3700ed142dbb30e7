using Corvane.Engine;
using Corvane.Game.Player;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.Talk.Staging;

/// <content>Whoever sits in a chair when the talk begins stays there, and whoever stands beside it stays at his work.</content>
public sealed partial class TalkStage
{
    private bool _staysSeated;

    /// <returns>Whether everybody is where the widest picture wants him.</returns>
    private bool KeepSeats(PlayerManager player, TalkScript talk, List<Role> roles)
    {
        _staysSeated = player.IsSitting && roles.TrueForAll(static role => role.Known != null) && talk.Views.ContainsKey(Widest);
        if (_staysSeated)
        {
            TalkView view = talk.Views[Widest];
            _marks.Clear();
            roles.ForEach(role => _marks.Add(role.Known!.Position));
            _freeSide = Maths.Normalize(Maths.Level(view.From - view.On));
        }

        return _staysSeated;
    }
}
