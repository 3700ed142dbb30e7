using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Town;

/// <summary>Takes a sign away while somebody talks: its letters would stay sharp where everything behind the faces grows soft.</summary>
public sealed class GoneInTalks : Component
{
    [Inject] private DialogueNotices _notices = null!;

    private Canvas? _canvas;

    protected override void OnWake() => _canvas = Object.GetBelow<Canvas>(true);

    protected override void OnEnable()
    {
        _notices.Started += Hide;
        _notices.Finished += Show;
        _canvas?.Enabled = _notices.Running == null;
    }

    protected override void OnDisable()
    {
        _notices.Started -= Hide;
        _notices.Finished -= Show;
    }

    private void Hide() => _canvas?.Enabled = false;

    private void Show() => _canvas?.Enabled = true;
}
