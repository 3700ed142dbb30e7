using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Player;
using Corvane.Game.UI.Display;

namespace Corvane.Game.UI.Map;

/// <summary>
/// Dots on both maps along the way on which the kite leads: whoever has run past a flight of steps sees there where it begins.
/// </summary>
[StepOrder(Late = 30)]
public sealed class QuestWay : Component
{
    /// <summary>Metres from one dot to the next, and how near the player and the goal there is none.</summary>
    private const float Apart = 6f, ApartOnLarge = 10f, Beside = 5f;
    private const float Size = 9f, SizeOnLarge = 11f, RimShare = 0.16f;

    /// <summary>Up to this share of the small map's reach: on its rim there are signs.</summary>
    private const float Inside = 0.8f;
    private const int Most = 16, MostOnLarge = 80;

    [Inject] private MiniMapManager _map = null!;
    [Inject] private PlayerRegistry _playerRegistry = null!;

    private readonly List<Rectangle> _small = [], _large = [];

    protected override void OnLateFrame()
    {
        IReadOnlyList<Vector3> way = World.Find<QuestKite>()?.Way ?? [];
        bool isLarge = _map.IsExpanded;
        Draw(isLarge ? [] : way, _small, _map.SmallMapIconContainer, Apart, Most, Size);
        Draw(isLarge ? way : [], _large, _map.LargeMapIconContainer, ApartOnLarge, MostOnLarge, SizeOnLarge);
    }

    /// <summary>They are counted from the goal: so they lie still while he walks.</summary>
    private void Draw(IReadOnlyList<Vector3> way, List<Rectangle> dots, Rectangle? container, float apart, int most, float size)
    {
        int count = 0;
        if (container != null && _playerRegistry.PlayerTransform is { } player)
        {
            float left = apart;
            for (int i = way.Count - 1; i > 0; i--)
            {
                Vector3 from = way[i], piece = way[i - 1] - from;
                float length = piece.Length();
                for (; left < length && count < most; left += apart)
                {
                    Vector3 place = from + piece * (left / length);
                    if (Maths.Level(place - player.Position).Length() > Beside && _map.IsOnMap(place) && IsInside(place, container))
                    {
                        Dot(dots, container, count++, size).Offset = _map.GetIconPosition(place, container);
                    }
                }

                left -= length;
            }
        }

        for (int i = count; i < dots.Count && dots[i].Object.ActiveSelf; i++)
        {
            dots[i].Object.SetActive(false);
        }
    }

    private bool IsInside(Vector3 place, Rectangle container) => container == _map.LargeMapIconContainer
        || (_map.GetIconPosition(place, container) / (_map.SmallMapMaskSize * 0.5f)).Length() < Inside;

    private static Rectangle Dot(List<Rectangle> dots, Rectangle container, int at, float size)
    {
        if (at == dots.Count)
        {
            // All in one piece: names make way for signs, but not for each dot.
            Rectangle layer = at > 0 ? dots[0].Above! : container.Add("Way").Put(Pin.Center, 0f, 0f, 0f, 0f);
            layer.SiblingIndex = 0;
            Rectangle made = layer.Add("Dot").Put(Pin.Center, 0f, 0f, size, size);
            Image image = made.Object.Add<Image>();
            (image.Color, image.Corner, image.TakesClicks, image.Outline, image.OutlineColor) = (Palette.Crimson, size * 0.5f, false, size * RimShare, Palette.Sticker);
            dots.Add(made);
        }

        if (!dots[at].Object.ActiveSelf)
        {
            dots[at].Object.SetActive(true);
        }

        return dots[at];
    }
}
